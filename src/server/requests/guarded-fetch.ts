/**
 * `guardedFetch`, for modules that need the response itself, such as for pictures, streams or their own deadlines. It
 * sends what `request` sends, but without queues, retries and callbacks, and is canceled when the account or the screen
 * that called it is closed.
 */
import { isServerAddress } from "../../core/addresses/index.ts";
import { canceledRequestError } from "../../core/errors/index.ts";
import { attachAccountSaveGuard } from "./attach-guard.ts";
import { bodyOf, protocolHeaders, storeRenewedSession } from "./request.ts";
import type { AccountSaveGuard } from "./request-guard.ts";
import type { PostFields, RequestParams } from "./request-params.ts";
import {
  isRefreshRequired,
  parseClientUpdateRequired,
  reloadForRefresh,
  stopForClientUpdate,
} from "./server-demands.ts";

export interface GuardedFetchOptions extends Omit<RequestInit, "body"> {
  /** Form fields as a record or URL-encoded, or a multipart form */
  body?: PostFields | URLSearchParams | string | FormData;
}

const BODY_READERS: ReadonlySet<unknown> = new Set(["arrayBuffer", "blob", "bytes", "formData", "json", "text"]);

/**
 * Fetches an address of the account server. Rejects with the canceled-request error if the account or the screen
 * changes, even while the body is being read.
 */
export async function guardedFetch(
  address: string,
  { body, headers, signal, ...options }: GuardedFetchOptions = {},
): Promise<Response> {
  const params: RequestParams = { url: address, signal: signal ?? undefined };
  if (body instanceof FormData) params.formData = body;
  else if (body !== undefined) params.post = fieldsOf(body);
  attachAccountSaveGuard(params);
  const { accountSave: guard, url = address } = params;
  try {
    guard?.requireAllowed();
    await guard?.beforeSend();
    const sent = bodyOf(params);
    const allHeaders = new Headers(isServerAddress(url) ? await protocolHeaders(url, params) : {});
    for (const [name, value] of new Headers(headers)) allHeaders.set(name, value);
    const response = await fetch(url, {
      method: sent === undefined ? "GET" : "POST",
      ...options,
      headers: allHeaders,
      body: sent,
      signal: params.signal,
    });
    storeRenewedSession(response, url);
    guard?.requireCurrent();
    if (guard && response.status === 409) {
      const demand = parseClientUpdateRequired(await guard.waitView(response.clone().text()));
      if (demand) stopForClientUpdate(demand, guard.hash);
      guard.requireCurrent();
    }
    if (!response.ok) guard?.finish();
    return guard ? guardBody(response, guard) : response;
  } catch (error) {
    guard?.finish();
    throw errorOf(error, guard);
  }
}

function fieldsOf(body: PostFields | URLSearchParams | string): PostFields {
  if (typeof body === "string" || body instanceof URLSearchParams) return Object.fromEntries(new URLSearchParams(body));
  return { ...body };
}

function errorOf(error: unknown, guard: AccountSaveGuard | undefined): unknown {
  return guard && !guard.isCurrent() ? canceledRequestError() : error;
}

/** Wraps a response so that its body can only be read while the account and the screen are unchanged. */
function guardBody(response: Response, guard: AccountSaveGuard): Response {
  return new Proxy(response, {
    get(_target, name) {
      // The response itself has to be the receiver: its members throw when called on a proxy.
      const member: unknown = Reflect.get(response, name, response);
      if (typeof member !== "function") return member;
      const call = member.bind(response);
      return BODY_READERS.has(name) ? () => readBody(call, guard) : call;
    },
  });
}

async function readBody(read: () => Promise<unknown>, guard: AccountSaveGuard): Promise<unknown> {
  try {
    const value = await guard.waitView(read());
    if (isRefreshRequired(value)) {
      reloadForRefresh();
      guard.requireCurrent();
    }
    return value;
  } catch (error) {
    throw errorOf(error, guard);
  } finally {
    guard.finish();
  }
}
