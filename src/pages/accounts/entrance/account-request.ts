/** The requests of the accounts page, and the messages about failures for users and for error reports */
import type { AnswerOf, PostOf, ProcedureName } from "../../../../shared/protocol/index.ts";
import { absoluteUrlForPath } from "../../../core/routing/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { callProcedure, ProcedureError } from "../../../server/requests/index.ts";

const OFFLINE = "[[No connection to Dovenix. Please check your network and try again. =srvcon]]";

/** The errors that a report may name */
const KNOWN_ERRORS = [
  "AbortError",
  "NetworkError",
  "NotAllowedError",
  "SecurityError",
  "SyntaxError",
  "TimeoutError",
  "TypeError",
];

/** Calls a procedure at the address for accounts, whichever entrance page is shown. */
export function postAccountRequest<Name extends ProcedureName>(
  name: Name,
  post: PostOf<Name>,
): Promise<AnswerOf<Name>> {
  return callProcedure(name, post, { url: absoluteUrlForPath("/accounts") });
}

/**
 * Describes why a request has failed, in the current language. Failures include the status of their answer, or 0
 * without one.
 */
export function describeRequestFailure(error: unknown, fallback: string): string {
  const { status } = (error ?? {}) as { status?: unknown };
  if (status === 0) return lang(OFFLINE);
  return lang(fallback) + (status ? ` HTTP ${status}.` : "");
}

/** The same for error reports, without any content of the answer */
export function failureReport(error: unknown): string {
  const { cause, status = "other" } = error instanceof ProcedureError ? error : { cause: error };
  const kind = typeof status !== "number" || !status ? "other" : status < 400 ? "invalid_reply" : "server_failure";
  const name = cause instanceof Error && KNOWN_ERRORS.includes(cause.name) ? cause.name : "other";
  return `The accounts could not be loaded (${kind}; status=${status}; exception=${name}).`;
}
