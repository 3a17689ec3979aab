/** Shortcuts into the error reporter, for those who have caught an error. */

import { codeOf, debugLog, REQUEST_CANCELED } from "../errors/index.ts";
import { reportClientError } from "./client-errors.ts";

const KIND = "caught_error";

/** Reports an error, a text, or that something failed in the function that a record names. */
export function reportError(reason: unknown): void {
  debugLog("report_error", reason);
  const { fn } = (reason ?? {}) as { fn?: unknown };
  const message = typeof reason === "string" ? reason : `Something failed${typeof fn === "string" ? ` in ${fn}` : ""}`;
  void reportClientError({ kind: KIND, message, error: reason instanceof Error ? reason : undefined });
}

/** Reports an error unless it says that a request was given up. */
export function reportCaughtError(error: unknown): void {
  if (codeOf(error) === REQUEST_CANCELED) return;
  void reportClientError({ kind: KIND, error, message: typeof error === "string" ? error : "" });
}
