/**
 * Every request of every page passes through here before it is sent: navigations that the main process can refuse, its
 * request rules, and the private schemes, whose files are only available here.
 */
import type { CDPSession } from "playwright";
import type { Chromium } from "./chromium.ts";
import { frames, refusedWindows } from "./open-pages.ts";
import { QUESTION_PATH } from "./page-bridge.ts";
import { findSchemeHandler, fromStandIn, type SchemeHandler, toStandIn } from "./scheme.ts";
import { session } from "./session.ts";
import type { RequestDetails } from "./web-request.ts";

interface HeaderEntry {
  name: string;
  value: string;
}

/** Chromium's description of a paused request, either before it is sent or when its response starts */
interface PausedRequest {
  requestId: string;
  request: { url: string; urlFragment?: string; method: string; headers: Record<string, string>; postData?: string };
  frameId: string;
  resourceType: string;
  redirectedRequestId?: string;
  responseStatusCode?: number;
  responseStatusText?: string;
  responseHeaders?: HeaderEntry[];
  responseErrorReason?: string;
}

/** Chromium's types of requests → Electron's. The type of documents depends on their frame. */
const RESOURCE_TYPES: Record<string, string> = {
  Stylesheet: "stylesheet",
  Script: "script",
  Image: "image",
  Font: "font",
  XHR: "xhr",
  Fetch: "xhr",
  Media: "media",
  Ping: "ping",
  CSPViolationReport: "cspReport",
};

/** Headers about the original transfer, which don't apply to our response */
const TRANSFER_HEADERS = new Set(["content-encoding", "content-length", "transfer-encoding", "connection"]);

let lastDetailsId = 0;

/** Starts to intercept all requests, as long as Chromium is running. */
export async function interceptRequests(chromium: Chromium): Promise<void> {
  const cdp = chromium.session;
  cdp.on("Fetch.requestPaused", (paused) => {
    answer(cdp, paused).catch(async (error) => {
      // Requests of a closed page no longer exist. After any other error, the page must not wait forever.
      const known = await cdp
        .send("Fetch.failRequest", { requestId: paused.requestId, errorReason: "Failed" })
        .then(() => true)
        .catch(() => false);
      if (known) console.error(`[Chromium runtime] The request for ${fromStandIn(paused.request.url)} failed:`, error);
    });
  });
  await cdp.send("Fetch.enable", { patterns: [{ urlPattern: "*" }] });
}

async function answer(cdp: CDPSession, paused: PausedRequest): Promise<void> {
  const { requestId, request } = paused;
  const abort = (errorReason: "Aborted" | "BlockedByClient") =>
    cdp.send("Fetch.failRequest", { requestId, errorReason });
  const place = frames.get(paused.frameId);
  const details = describe(paused, place);
  if (paused.responseStatusCode !== undefined || paused.responseErrorReason) {
    return answerHeaders(cdp, paused, details);
  }

  const { pathname } = new URL(request.url);
  if (pathname.startsWith(QUESTION_PATH)) {
    const body = place?.contents.link.answer(pathname.slice(QUESTION_PATH.length), request.postData ?? "") ?? "";
    return fulfill(cdp, requestId, new Response(body, { headers: { "access-control-allow-origin": "*" } }));
  }

  if (paused.resourceType === "Document") {
    if (!place && refusedWindows.delete(details.url)) return void (await abort("Aborted"));
    const redirected = Boolean(paused.redirectedRequestId);
    if (place && !place.contents.allowsNavigation(details.url, place.frame, redirected)) {
      return void (await abort("Aborted"));
    }
  }

  const { webRequest } = session.defaultSession;
  const before = await webRequest.beforeRequest.ask(details);
  if (before?.cancel) return void (await abort("BlockedByClient"));
  if (before?.redirectURL) {
    return fulfill(cdp, requestId, new Response(null, { status: 307, headers: { location: before.redirectURL } }));
  }

  const handler = findSchemeHandler(details.url);
  if (handler) return fulfill(cdp, requestId, await serve(handler, details.url, request));

  const sent = await webRequest.beforeSendHeaders.ask({
    ...details,
    requestHeaders: mapValues(request.headers, fromStandIn),
  });
  if (sent?.cancel) return void (await abort("BlockedByClient"));
  await cdp.send("Fetch.continueRequest", {
    requestId,
    headers: sent?.requestHeaders && toEntries(sent.requestHeaders),
    interceptResponse: webRequest.headersReceived.applies(details),
  });
}

async function answerHeaders(cdp: CDPSession, paused: PausedRequest, details: RequestDetails): Promise<void> {
  const { requestId, responseStatusCode: statusCode = 0, responseStatusText = "", responseHeaders = [] } = paused;
  if (!statusCode) return void (await cdp.send("Fetch.continueResponse", { requestId }));
  const headers: Record<string, string[]> = {};
  for (const { name, value } of responseHeaders) {
    headers[name] ??= [];
    headers[name].push(fromStandIn(value));
  }
  const statusLine = `HTTP/1.1 ${statusCode} ${responseStatusText}`;
  const received = await session.defaultSession.webRequest.headersReceived.ask({
    ...details,
    statusCode,
    statusLine,
    responseHeaders: headers,
  });
  if (received?.cancel) {
    return void (await cdp.send("Fetch.failRequest", { requestId, errorReason: "BlockedByClient" }));
  }
  const [, code, phrase] = /^HTTP\/\S+ (\d+) ?(.*)$/.exec(received?.statusLine ?? statusLine) ?? [];
  await cdp.send("Fetch.continueResponse", {
    requestId,
    responseCode: Number(code ?? statusCode),
    responsePhrase: phrase || undefined,
    responseHeaders: toEntries(received?.responseHeaders ?? headers),
  });
}

async function serve(handler: SchemeHandler, url: string, request: PausedRequest["request"]): Promise<Response> {
  const { method, postData } = request;
  const body = method === "GET" || method === "HEAD" ? undefined : postData;
  return handler(new Request(url, { method, headers: mapValues(request.headers, fromStandIn), body }));
}

async function fulfill(cdp: CDPSession, requestId: string, response: Response): Promise<void> {
  const body = Buffer.from(await response.arrayBuffer()).toString("base64");
  await cdp.send("Fetch.fulfillRequest", {
    requestId,
    responseCode: response.status,
    responsePhrase: response.statusText || undefined,
    responseHeaders: [...response.headers]
      .filter(([name]) => !TRANSFER_HEADERS.has(name))
      .map(([name, value]) => ({ name, value: toStandIn(value) })),
    body,
  });
}

function describe(paused: PausedRequest, place: ReturnType<typeof frames.get>): RequestDetails {
  const { request, resourceType } = paused;
  const isMainFrame = place?.frame.parent === null;
  return {
    id: ++lastDetailsId,
    url: fromStandIn(request.url + (request.urlFragment ?? "")),
    method: request.method,
    resourceType:
      resourceType === "Document"
        ? isMainFrame
          ? "mainFrame"
          : "subFrame"
        : (RESOURCE_TYPES[resourceType] ?? "other"),
    referrer: fromStandIn(request.headers["Referer"] ?? ""),
    timestamp: Date.now(),
    webContentsId: place?.contents.id,
    webContents: place?.contents,
    frame: place?.frame,
  };
}

function mapValues(headers: Record<string, string>, change: (value: string) => string): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, change(value)]));
}

function toEntries(headers: Record<string, string | string[]>): HeaderEntry[] {
  return Object.entries(headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value: toStandIn(value) })),
  );
}
