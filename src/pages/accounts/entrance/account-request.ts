/** The requests of the accounts page, and what is told of one that failed: to people, and to the makers. */

import type { AnswerOf, PostOf, ProcedureName } from "../../../../shared/protocol/index.ts";
import { absoluteUrlForPath } from "../../../core/routing/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { callProcedure, ProcedureError } from "../../../server/requests/index.ts";

const OFFLINE = "[[No connection to Dovenix. Please check your network and try again. =srvcon]]";

/** The errors that a report may name. */
const KNOWN_ERRORS = [
  "AbortError",
  "NetworkError",
  "NotAllowedError",
  "SecurityError",
  "SyntaxError",
  "TimeoutError",
  "TypeError",
];

/** Posts a procedure to the accounts' own address, whichever page of the sign-in is shown. */
export function postAccountRequest<Name extends ProcedureName>(
  name: Name,
  post: PostOf<Name>,
): Promise<AnswerOf<Name>> {
  return callProcedure(name, post, { url: absoluteUrlForPath("/accounts") });
}

/** Why a request has failed, in the current language. Failures name the status of their answer, or 0 without one. */
export function describeRequestFailure(error: unknown, fallback: string): string {
  const { status } = (error ?? {}) as { status?: unknown };
  if (status === 0) return lang(OFFLINE);
  return lang(fallback) + (status ? ` HTTP ${status}.` : "");
}

/** The same for the makers, with nothing in it that an answer held. */
export function failureReport(error: unknown): string {
  const { cause, status = "other" } = error instanceof ProcedureError ? error : { cause: error };
  const kind = typeof status !== "number" || !status ? "other" : status < 400 ? "invalid_reply" : "server_failure";
  const name = cause instanceof Error && KNOWN_ERRORS.includes(cause.name) ? cause.name : "other";
  return `The accounts could not be loaded (${kind}; status=${status}; exception=${name}).`;
}
