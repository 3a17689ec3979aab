/** Checks that requests come from our own pages, through an address of this machine. */
import { APP_ORIGIN, APP_STAND_IN_ORIGIN, HEADERS } from "../../shared/protocol/index.ts";

const LOOPBACK_NAMES = ["127.0.0.1", "localhost", "[::1]"];

/** Browsers have changed the name of this header. */
const NETWORK_PREFLIGHTS = ["Private-Network", "Local-Network"];

/**
 * The server's own origin, as used in the request; undefined if the host name doesn't belong to this machine. Any web
 * site can make its host name point here, and its pages would then be treated as ours.
 */
export function ownOrigin(request: Request): string | undefined {
  const address = `http://${request.headers.get("host") ?? new URL(request.url).host}`;
  if (!URL.canParse(address)) return undefined;
  const { hostname, origin } = new URL(address);
  return LOOPBACK_NAMES.includes(hostname) ? origin : undefined;
}

/** Whether an origin belongs to our pages */
export function isPageOrigin(origin: string, own: string): boolean {
  return origin === own || origin === APP_ORIGIN || origin === APP_STAND_IN_ORIGIN;
}

/** The headers that allow one of our pages to read an answer from another origin */
export function sharingHeaders(origin: string): Record<string, string> {
  return {
    "Access-Control-Allow-Origin": origin,
    "Access-Control-Allow-Credentials": "true",
    "Access-Control-Expose-Headers": `${HEADERS.session}, ${HEADERS.sessionRetry}`,
  };
}

/** Answers the preflight request that browsers send first. */
export function answerPreflight(request: Request): Response {
  const headers = new Headers({
    "Access-Control-Allow-Methods": "GET, POST",
    "Access-Control-Allow-Headers": ["Content-Type", ...Object.values(HEADERS)].join(", "),
    "Access-Control-Max-Age": "600",
  });
  for (const network of NETWORK_PREFLIGHTS) {
    if (request.headers.has(`Access-Control-Request-${network}`)) {
      headers.set(`Access-Control-Allow-${network}`, "true");
    }
  }
  return new Response(null, { status: 204, headers });
}
