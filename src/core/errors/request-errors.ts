/** Codes that say why a request ended early. Notices and error reports check them too. */

/** The request was canceled because its page or account was closed. The user isn't told. */
export const REQUEST_CANCELED = "bookmark_request_canceled";

/** The server is in maintenance. A notice has already been shown. */
export const MAINTENANCE = "maintenance";

/** An error that ends a request, but doesn't count as a network failure */
export function abortError(message: string, code = ""): Error & { code: string } {
  return Object.assign(new Error(message), { name: "AbortError", code });
}

/** The error of a canceled request */
export function canceledRequestError(message = "The request was canceled."): Error & { code: string } {
  return abortError(message, REQUEST_CANCELED);
}

/** Returns an answer as an object, parsing it if it is a text; undefined if it can't be parsed. */
export function readAnswer(answer: unknown): unknown {
  if (typeof answer !== "string") return answer;
  try {
    return JSON.parse(answer);
  } catch {
    return undefined;
  }
}

/** The `code` of an answer or an error, or "" if it has none */
export function codeOf(value: unknown): string {
  const code = typeof value === "object" && value !== null && "code" in value ? value.code : "";
  return typeof code === "string" ? code : "";
}
