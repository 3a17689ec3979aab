/**
 * `request`, the one way from a page to the server. It keeps the requests of a queue in order, speaks the protocol's
 * headers, carries and renews the session, repeats what the server asks to have repeated, and runs the callbacks.
 * The chain library offers it as a member; its callbacks run with the receiver of the call.
 *
 * Who sends a request again, and when: this file, while the server renews keys of the session; `account-request.ts`, when the server
 * stumbles, and once when it refuses the session; `call.ts`, once, a change that got no answer. What isn't saved by then starts
 * anew with `saveAgainLater`, if whoever holds it has asked for that.
 */

import { HEADERS, isForOwner } from "../../../shared/protocol/index.ts";
import { accountEndpoint, isServerAddress } from "../../core/addresses/index.ts";
import { abortError, codeOf, MAINTENANCE, REQUEST_CANCELED, readAnswer } from "../../core/errors/index.ts";
import type { PostFields, RequestParams } from "./request-params.ts";
import { reportFailure, requestServices } from "./request-services.ts";
import { SESSION_TRUSTED_FOR, SessionStore } from "./session-token.ts";

declare const __APP_VERSION__: string;

const SAVE = "bookmark-save";
const ROTATION_REPEATS = 3;
const ROTATION_WAIT = 1000;
/** How long an answer may take, in milliseconds. A connection that is lost while the computer sleeps may never say so. */
const PATIENCE = 120_000;

const retryMark = Symbol("retry");

/** What a callback returns to have its request sent again. */
export interface RetryMarker {
  readonly [retryMark]: true;
  /** Milliseconds to wait before. */
  readonly delay: number;
  /** Asked after the wait; false gives the request up. */
  readonly shouldRetry?: () => boolean;
}

/** Makes the value by which a `success` or `failure` callback asks for the same request again. */
export function makeRetryMarker(delay: number, shouldRetry?: () => boolean): RetryMarker {
  return { [retryMark]: true, delay, shouldRetry };
}

function isRetryMarker(value: unknown): value is RetryMarker {
  return typeof value === "object" && value !== null && retryMark in value;
}

interface QueueEntry {
  params: RequestParams;
  context: unknown;
  resolve(response: Response | undefined): void;
  reject(error: unknown): void;
}

/** By queue key; the first entry of each list is under way, the others wait. */
const queues = new Map<string, QueueEntry[]>();

/**
 * Sends one request. Resolves with the response, whose body has been read, or with nothing when the request was
 * dropped. `internal` is for the queue and for repeats: it sends at once, in the place that the request has already.
 */
export async function request<Answer>(
  this: unknown,
  params: RequestParams<Answer>,
  internal = false,
): Promise<Response | undefined> {
  if (internal) return send(params, this);
  const services = requestServices();
  // Fixed now, because the user may have gone to another page when the request's turn comes.
  params.url ||= services.absoluteUrlForPath();
  services.prepareBookmarkRequest?.(params);
  return params.sync ? enqueue(params.sync, params, this) : send(params, this);
}

function enqueue(key: string, params: RequestParams, context: unknown): Promise<Response | undefined> {
  return new Promise((resolve, reject) => {
    const queue = queues.get(key) ?? [];
    queues.set(key, queue);
    const entry: QueueEntry = { params, context, resolve, reject };
    queue.push(entry);
    if (queue.length === 1) {
      start(entry);
      return;
    }
    const { accountSave: guard, signal } = params;
    if (!guard || !signal) return;
    const leaveQueue = () => {
      const place = queue.indexOf(entry);
      // The first one is under way: the signal ends its fetch.
      if (place < 1) return;
      queue.splice(place, 1);
      resolve(undefined);
      void discard(params, context);
    };
    if (signal.aborted) leaveQueue();
    else signal.addEventListener("abort", leaveQueue, { once: true });
  });
}

function start({ params, context, resolve, reject }: QueueEntry): void {
  request.call(context, params, true).then(resolve, reject);
}

/** Ends a request that waited and is no longer wanted. */
export async function discard(params: RequestParams, context: unknown): Promise<undefined> {
  params.accountSave?.finish();
  try {
    // Not inside of whatever has ended it.
    await undefined;
    await params.onDiscard?.call(context);
  } catch (error) {
    reportFailure("Request completion error:", error);
  }
}

async function send(params: RequestParams, context: unknown): Promise<Response | undefined> {
  const guard = params.accountSave;
  let response: Response | undefined;
  let answer: unknown;
  let repeat = false;
  try {
    const address = params.url ?? "";
    const body = bodyOf(params);
    const headers = await protocolHeaders(address, params);
    const builtAt = Date.now();

    guard?.requireAllowed();
    if (!params.preRequestChecksGuard) await guard?.beforeSend();
    await params.preRequest?.call(context, params);
    // A save can wait here for longer than the server takes a replaced token.
    if (Date.now() - builtAt > SESSION_TRUSTED_FOR) Object.assign(headers, await sessionHeaders(address, params));
    guard?.requireAllowed();

    response = await fetch(address, {
      method: body === undefined ? "GET" : "POST",
      headers,
      body,
      signal: signalOf(params, () => response !== undefined),
      redirect: "follow",
      mode: "cors",
      cache: params.cache ?? "default",
      credentials: params.cross ? "include" : "same-origin",
    });
    repeat = asksForRepeat(response, params);
    if (repeat) {
      const rotates = codeOf(await response.json()) === "session_rotation_retry";
      await wait(ROTATION_WAIT);
      params.sessionRotationRetry ||= rotates;
      params.sessionConversionRetryAttempt = (params.sessionConversionRetryAttempt ?? 0) + 1;
    } else {
      takeRenewedSession(response, address);
      answer = await (params.json ? response.json() : (params.readText?.(response) ?? response.text()));
    }
  } catch (error) {
    return endWithoutAnswer(params, context, response, error);
  }
  if (repeat) return request.call(context, params, true);
  if (isMaintenanceAnswer(answer, response.status)) return settleMaintenance(params, context, response, answer);
  return deliver(params, context, response, answer);
}

/** What ends a request. Files and large accounts take the time that they need, unless others wait behind them in a queue. */
function signalOf({ formData, signal, sync }: RequestParams, isAnswered: () => boolean): AbortSignal | undefined {
  if (formData && !sync) return signal;
  const late = new AbortController();
  const patience = AbortSignal.timeout(PATIENCE);
  patience.addEventListener("abort", () => (sync || !isAnswered()) && late.abort(patience.reason));
  return AbortSignal.any([late.signal, ...(signal ? [signal] : [])]);
}

/** The body to send. Operations among the post fields are replaced by their results. */
export function bodyOf({ formData, post }: RequestParams): BodyInit | undefined {
  if (post) resolveOperations(post);
  if (formData || !post) return formData;
  const fields = new URLSearchParams();
  for (const [name, value] of Object.entries(post)) {
    if (value !== null && value !== undefined) fields.append(name, String(value));
  }
  return fields;
}

/** Replaces the operations among post fields by their results. */
export function resolveOperations(post: PostFields): void {
  for (const [name, value] of Object.entries(post)) {
    if (typeof value === "function") post[name] = value();
  }
}

/** The headers of a request to this address, for `request` and for those who fetch themselves. */
export async function protocolHeaders(address: string, params: RequestParams = {}): Promise<Record<string, string>> {
  const headers: Record<string, string> = {};
  const encoding = params.encoding ?? (params.formData ? false : undefined);
  if (encoding !== false) {
    headers["Content-Type"] = encoding || `application/x-www-form-urlencoded; charset=${params.charset ?? "UTF-8"}`;
  }
  headers["Accept"] = params.accept ?? "text/html";
  headers[HEADERS.tokenMap] = "1";
  const repeats = params.sessionConversionRetryAttempt ?? 0;
  if (repeats > 0) {
    headers[HEADERS.sessionRetry] = params.sessionRotationRetry ? `${repeats}/${ROTATION_REPEATS}` : "1";
  }
  headers[HEADERS.appVersion] = __APP_VERSION__;
  return Object.assign(headers, await sessionHeaders(address, params));
}

/** The procedure that a request posts, or "". */
export function procedureOf({ formData, post }: RequestParams): string {
  return String(post?.["proc"] ?? formData?.get("proc") ?? "");
}

async function sessionHeaders(address: string, params: RequestParams): Promise<Record<string, string>> {
  if (!SessionStore.isAvailable() || !isServerAddress(address)) return {};
  // With an ended session the server refuses an account's owner, who then asks again. To others it answers as to a stranger,
  // and a sign-in with it would forget the accounts that another window has just signed in to.
  if (!address.startsWith(accountEndpoint) || !isForOwner(procedureOf(params))) SessionStore.doubt();
  const token = await SessionStore.read();
  return { [HEADERS.nativeSession]: "1", ...(token && { [HEADERS.session]: encodeURIComponent(token) }) };
}

/** Keeps the session token that an answer brings, whatever its status. */
export function takeRenewedSession(response: Response, address: string): void {
  const token = response.headers.get(HEADERS.session);
  if (token && isServerAddress(response.url || address)) void SessionStore.write(token);
}

function asksForRepeat(response: Response, { signal, sessionConversionRetryAttempt = 0 }: RequestParams): boolean {
  return (
    response.status === 503 &&
    response.headers.get(HEADERS.sessionRetry) === "1" &&
    !signal?.aborted &&
    sessionConversionRetryAttempt < ROTATION_REPEATS
  );
}

/** Whether the server is in maintenance. If so, the user is told. */
export function isMaintenanceAnswer(
  answer: unknown,
  status: number,
  notify = (text: string): unknown => requestServices().showHardMessage(text),
): boolean {
  if (status !== 503 || codeOf(readAnswer(answer)) !== MAINTENANCE) return false;
  notify(requestServices().lang("[[Dovenix is under maintenance. Please try again in a few minutes. =srvmnt]]"));
  return true;
}

/** Ends the request and everything that waits behind it: the server would refuse each of them in turn. */
async function settleMaintenance(
  params: RequestParams,
  context: unknown,
  response: Response,
  answer: unknown,
): Promise<Response> {
  const error = abortError("The server is under maintenance.", MAINTENANCE);
  requestServices().markErrorHandled(error);
  const waiting = takeQueueBehind(params);

  const settle = async (params: RequestParams, context: unknown) => {
    try {
      if (!isCurrent(params)) await params.onDiscard?.call(context);
      // A save that ended silently would leave its words unsaved and nobody told.
      else if (params.settleOnMaintenance ?? params.failureCategory === SAVE) {
        await params.failure?.call(context, answer, response.status, error);
      }
    } catch (failure) {
      reportFailure("Request failure callback error:", failure);
      throw failure;
    } finally {
      params.accountSave?.finish();
    }
  };

  const [own] = await Promise.allSettled([settle(params, context)]);
  for (const entry of waiting) {
    await settle(entry.params, entry.context).then(() => entry.resolve(response), entry.reject);
  }
  if (own.status === "rejected") throw own.reason;
  return response;
}

function takeQueueBehind({ sync }: RequestParams): QueueEntry[] {
  const queue = (sync && queues.get(sync)) || [];
  if (sync) queues.delete(sync);
  return queue.splice(1);
}

/** Hands the answer to the callbacks, and sends again when they ask for it. */
async function deliver(
  params: RequestParams,
  context: unknown,
  response: Response,
  answer: unknown,
): Promise<Response | undefined> {
  const { ok, status } = response;
  const mayCall = () => isCurrent(params) || params.bookmarkCallbacksGuarded;
  if (!mayCall()) {
    await complete(params, context, null, status);
    return undefined;
  }

  let end: { answer: unknown; status: number } | undefined = { answer: ok ? answer : null, status };
  let failed = false;
  try {
    const result = await (ok
      ? params.success?.call(context, answer, params.accountSave)
      : params.failure?.call(context, answer, status));
    if (isRetryMarker(result))
      end = (await isWantedAgain(result, params, context)) ? undefined : { answer: null, status: 0 };
  } catch (error) {
    failed = true;
    if (!ok || codeOf(error) !== REQUEST_CANCELED) reportFailure("Request callback error:", error);
  }
  if (!end) return request.call(context, params, true);

  const completion = complete(params, context, end.answer, end.status);
  // Both errors have been reported; after a failed callback the completion's is only its consequence.
  await (failed ? completion.catch(() => {}) : completion);
  return response;
}

/** Waits until a request is to be sent again. One that is no longer wanted by then has failed. */
async function isWantedAgain(marker: RetryMarker, params: RequestParams, context: unknown): Promise<boolean> {
  await wait(marker.delay);
  if (!marker.shouldRetry || marker.shouldRetry()) return true;
  if (isCurrent(params) || params.bookmarkCallbacksGuarded) {
    await params.failure?.call(context, null, 0, abortError("The request was not repeated."));
  }
  return false;
}

/** Ends a request that got no answer or none that could be read. */
async function endWithoutAnswer(
  params: RequestParams,
  context: unknown,
  response: Response | undefined,
  error: unknown,
): Promise<Response | undefined> {
  const status = response?.status ?? 0;
  let isRepeated = false;
  try {
    if (isCurrent(params)) {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("Request failed:", error);
      const result = await params.failure?.call(context, null, status, error);
      isRepeated = isRetryMarker(result) && (await isWantedAgain(result, params, context));
      if (!response && !isRepeated) showNetworkFailure(params, error);
    }
  } catch (failure) {
    reportFailure("Request failure callback error:", failure);
    throw failure;
  } finally {
    if (!isRepeated) await complete(params, context, null, status);
  }
  return isRepeated ? request.call(context, params, true) : response;
}

function showNetworkFailure({ failureCategory: category }: RequestParams, error: unknown): void {
  if (!category || (error instanceof Error && error.name === "AbortError")) return;
  const services = requestServices();
  const text =
    category === SAVE
      ? "[[Changes could not be saved. Please try again. =lbedits1]]"
      : "[[No connection to Dovenix. Please check your network and try again. =srvcon]]";
  services.hard_message(services.lang(text), { priority: "P0", category, error });
}

/** The end of every request that was sent: its last callback, then the next one of its queue. */
async function complete(params: RequestParams, context: unknown, answer: unknown, status: number): Promise<void> {
  try {
    if (!isCurrent(params)) await params.onDiscard?.call(context);
    else await params.response?.call(context, answer, params, status);
  } catch (error) {
    reportFailure("Request completion error:", error);
    throw error;
  } finally {
    params.accountSave?.finish();
    if (params.sync) startNext(params.sync);
  }
}

function startNext(key: string): void {
  const queue = queues.get(key);
  queue?.shift();
  if (queue?.[0]) start(queue[0]);
  else queues.delete(key);
}

function isCurrent({ accountSave }: RequestParams): boolean {
  return !accountSave || accountSave.isCurrent();
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
