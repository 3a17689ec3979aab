/**
 * `request`, the only way from a page to the server. It keeps the requests of a queue in order, sets the protocol's
 * headers, sends and renews the session, repeats requests when the server asks for it, and runs the callbacks. It is
 * also a member of `q`; the callbacks are then called with the chain as `this`.
 *
 * Without a network, `request-runner.ts` holds back the requests of an account. For actions that shouldn't wait for it,
 * there is `callNow`. Requests are repeated in three places: here, while the server renews the keys of the session; in
 * `account-request.ts`, after errors of the server, and once after a refused session; in `call.ts`, if a change got no
 * answer. Whatever isn't saved by then is sent again later, if `retrySavesLater` was called.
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
/** In milliseconds. A connection that was lost while the computer was asleep may never report an error. */
const TIMEOUT = 120_000;
/** In bytes. Browsers refuse more than this for all requests that outlive a page. */
const KEEPALIVE_LIMIT = 65_536;

const retryMark = Symbol("retry");

/** The return value of a callback that repeats its request */
export interface RetryMarker {
  readonly [retryMark]: true;
  /** The delay in milliseconds */
  readonly delay: number;
  /** Called after the delay; false cancels the request. */
  readonly shouldRetry?: () => boolean;
}

/** Returns a marker that `success` and `failure` callbacks return to repeat their request. */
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

/** By name. The first entry of a queue is being sent, the others are waiting. */
const queues = new Map<string, QueueEntry[]>();
/** How many bytes requests may still send after the page has been closed. Only set while something closes it. */
let bytesAfterEnd: number | undefined;

/** Call this when the page is being closed, so that its last requests continue without it, or when it is shown again. */
export function outlivePage(isEnding: boolean): void {
  // Closing a page calls this several times.
  bytesAfterEnd = isEnding ? (bytesAfterEnd ?? KEEPALIVE_LIMIT) : undefined;
}

function shouldOutlivePage(body: BodyInit | undefined): boolean {
  if (!bytesAfterEnd || !(body instanceof URLSearchParams)) return false;
  const size = String(body).length;
  if (size > bytesAfterEnd) return false;
  bytesAfterEnd -= size;
  return true;
}

/**
 * Sends a request. Resolves with the response, whose body has been read, or with nothing if the request was dropped.
 * `internal` is for the queue and for repeats, and sends immediately.
 */
export async function request<Answer>(
  this: unknown,
  params: RequestParams<Answer>,
  internal = false,
): Promise<Response | undefined> {
  if (internal) return send(params, this);
  const services = requestServices();
  // Determine the address now, because another page may be open when it is the request's turn.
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
      // The first request is being sent, and its signal ends the `fetch`.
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

/** Ends a request that was waiting and is no longer wanted. */
export async function discard(params: RequestParams, context: unknown): Promise<undefined> {
  params.accountSave?.finish();
  try {
    // Don't run the callback synchronously within the code that has canceled the request.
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
  let signal: AbortSignal | undefined;
  let repeat = false;
  try {
    const address = params.url ?? "";
    const body = bodyOf(params);
    const headers = await protocolHeaders(address, params);
    const builtAt = Date.now();

    guard?.requireAllowed();
    if (!params.preRequestChecksGuard) await guard?.beforeSend();
    await params.preRequest?.call(context, params);
    // A save may have waited here longer than the server accepts a replaced token.
    if (Date.now() - builtAt > SESSION_TRUSTED_FOR) Object.assign(headers, await sessionHeaders(address, params));
    guard?.requireAllowed();

    signal = signalOf(params, () => response !== undefined);
    response = await fetch(address, {
      method: body === undefined ? "GET" : "POST",
      headers,
      body,
      signal,
      redirect: "follow",
      mode: "cors",
      cache: params.cache ?? "default",
      credentials: params.cross ? "include" : "same-origin",
      keepalive: shouldOutlivePage(body),
    });
    repeat = asksForRepeat(response, params);
    if (repeat) {
      const rotates = codeOf(await response.json()) === "session_rotation_retry";
      await wait(ROTATION_WAIT);
      params.sessionRotationRetry ||= rotates;
      params.sessionConversionRetryAttempt = (params.sessionConversionRetryAttempt ?? 0) + 1;
    } else {
      storeRenewedSession(response, address);
      answer = await (params.json ? response.json() : (params.readText?.(response) ?? response.text()));
    }
  } catch (error) {
    // Safari doesn't pass on the reason of an abort.
    return endWithoutAnswer(params, context, response, signal?.aborted ? signal.reason : error);
  }
  if (repeat) return request.call(context, params, true);
  if (isMaintenanceAnswer(answer, response.status)) return settleMaintenance(params, context, response, answer);
  return deliver(params, context, response, answer);
}

/**
 * Returns the signal that aborts a request. Uploads and long answers may take longer than the timeout, unless other
 * requests are waiting in the same queue.
 */
function signalOf(
  { formData, patience = TIMEOUT, signal, sync }: RequestParams,
  isAnswered: () => boolean,
): AbortSignal | undefined {
  if (formData && !sync) return signal;
  const late = new AbortController();
  const end = AbortSignal.timeout(patience);
  end.addEventListener("abort", () => (sync || !isAnswered()) && late.abort(end.reason));
  return AbortSignal.any([late.signal, ...(signal ? [signal] : [])]);
}

/** Returns the body to send. Functions among the post fields are replaced by their results. */
export function bodyOf({ formData, post }: RequestParams): BodyInit | undefined {
  if (post) resolveOperations(post);
  if (formData || !post) return formData;
  const fields = new URLSearchParams();
  for (const [name, value] of Object.entries(post)) {
    if (value !== null && value !== undefined) fields.append(name, String(value));
  }
  return fields;
}

/** Replaces functions among the post fields by their results. */
export function resolveOperations(post: PostFields): void {
  for (const [name, value] of Object.entries(post)) {
    if (typeof value === "function") post[name] = value();
  }
}

/** Returns the headers of a request to this address, for `request` and for modules that call `fetch` themselves. */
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

/** Returns the name of the procedure that a request posts, or "". */
export function procedureOf({ formData, post }: RequestParams): string {
  return String(post?.["proc"] ?? formData?.get("proc") ?? "");
}

async function sessionHeaders(address: string, params: RequestParams): Promise<Record<string, string>> {
  if (!SessionStore.isAvailable() || !isServerAddress(address)) return {};
  // With an expired session, the server refuses the owner of an account, whose request is then repeated. Others would
  // be treated as strangers, and a sign-in would drop the accounts that another window has just signed in to.
  if (!address.startsWith(accountEndpoint) || !isForOwner(procedureOf(params))) SessionStore.doubt();
  const token = await SessionStore.read();
  return { [HEADERS.nativeSession]: "1", ...(token && { [HEADERS.session]: encodeURIComponent(token) }) };
}

/** Stores the session token from an answer, whatever its status. */
export function storeRenewedSession(response: Response, address: string): void {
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

/** Whether the server is under maintenance. If so, the user is told. */
export function isMaintenanceAnswer(
  answer: unknown,
  status: number,
  notify = (text: string): unknown => requestServices().showHardMessage(text),
): boolean {
  if (status !== 503 || codeOf(readAnswer(answer)) !== MAINTENANCE) return false;
  notify(requestServices().lang("[[Dovenix is under maintenance. Please try again in a few minutes. =srvmnt]]"));
  return true;
}

/** Ends the request and all requests waiting behind it, because the server would refuse them, too. */
async function settleMaintenance(
  params: RequestParams,
  context: unknown,
  response: Response,
  answer: unknown,
): Promise<Response> {
  const error = abortError("The server is under maintenance.", MAINTENANCE);
  requestServices().markErrorHandled(error);
  const waiting = takeWaitingQueue(params);

  const settle = async (params: RequestParams, context: unknown) => {
    try {
      if (!isCurrent(params)) await params.onDiscard?.call(context);
      // Otherwise changes would remain unsaved without a message.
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

function takeWaitingQueue({ sync }: RequestParams): QueueEntry[] {
  const queue = (sync && queues.get(sync)) || [];
  if (sync) queues.delete(sync);
  return queue.splice(1);
}

/** Passes the answer to the callbacks, and repeats the request if they ask for it. */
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
  // Both errors have been reported. After a failed callback, the second one is only a consequence.
  await (failed ? completion.catch(() => {}) : completion);
  return response;
}

/** Waits before a request is repeated. If it is no longer wanted then, its `failure` callback is called. */
async function isWantedAgain(marker: RetryMarker, params: RequestParams, context: unknown): Promise<boolean> {
  await wait(marker.delay);
  if (!marker.shouldRetry || marker.shouldRetry()) return true;
  if (isCurrent(params) || params.bookmarkCallbacksGuarded) {
    await params.failure?.call(context, null, 0, abortError("The request was not repeated."));
  }
  return false;
}

/** Ends a request that received no answer or an unreadable one. */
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

/** Ends a request that was sent: calls its last callback, then starts the next one in its queue. */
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
