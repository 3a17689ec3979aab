/** Who may talk to the server: our own pages, through an address of this machine. */
import { APP_ORIGIN, APP_STAND_IN_ORIGIN, HEADERS } from "../../shared/protocol/index.ts";

const LOOPBACK_NAMES = ["127.0.0.1", "localhost", "[::1]"];

/** Early browsers with this question and later ones name the local network differently. */
const NETWORK_PREFLIGHTS = ["Private-Network", "Local-Network"];

/**
 * The server's own origin, as the request addressed it; nothing for a name that doesn't belong to this machine. Any web
 * site can have its name point here, and its pages would then count as ours.
 */
export function ownOrigin(request: Request): string | undefined {
  const address = `http://${request.headers.get("host") ?? new URL(request.url).host}`;
  if (!URL.canParse(address)) return undefined;
  const { hostname, origin } = new URL(address);
  return LOOPBACK_NAMES.includes(hostname) ? origin : undefined;
}

/** Whether pages of an origin are ours. */
export function isPageOrigin(origin: string, own: string): boolean {
  return origin === own || origin === APP_ORIGIN || origin === APP_STAND_IN_ORIGIN;
}

/** What lets a page of ours read an answer that comes from another origin than its own. */
export function sharingHeaders(origin: string): Record<string, string> {
  return {
    "Access-Control-Allow-Origin": origin,
    "Access-Control-Allow-Credentials": "true",
    "Access-Control-Expose-Headers": `${HEADERS.session}, ${HEADERS.sessionRetry}`,
  };
}

/** The answer to the question that browsers ask before such a request. */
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
