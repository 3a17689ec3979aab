/** How a request that ended early says why: by the `code` of its error, which notices and error reports also look at. */

/** The request was given up, because its page or account was left. Nobody is told about it. */
export const REQUEST_CANCELED = "bookmark_request_canceled";

/** The server is in maintenance; a notice has said so already. */
export const MAINTENANCE = "maintenance";

/** An error that ends a request without counting as a failure of the network. */
export function abortError(message: string, code = ""): Error & { code: string } {
  return Object.assign(new Error(message), { name: "AbortError", code });
}

/** The error of a request that was given up. */
export function canceledRequestError(message = "The request was canceled."): Error & { code: string } {
  return abortError(message, REQUEST_CANCELED);
}

/** What an answer holds, also while it is still a text; undefined when nothing can be read from that. */
export function readAnswer(answer: unknown): unknown {
  if (typeof answer !== "string") return answer;
  try {
    return JSON.parse(answer);
  } catch {
    return undefined;
  }
}

/** The `code` of an answer or an error, or "" for none. */
export function codeOf(value: unknown): string {
  const code = typeof value === "object" && value !== null && "code" in value ? value.code : "";
  return typeof code === "string" ? code : "";
}
