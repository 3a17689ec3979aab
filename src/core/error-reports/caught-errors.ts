/** Shortcuts to the error reporter, for code that has caught an error */
import { codeOf, debugLog, REQUEST_CANCELED } from "../errors/index.ts";
import { reportClientError } from "./client-errors.ts";

const KIND = "caught_error";

/** Reports an error or a text, or that the function named in a record has failed. */
export function reportError(reason: unknown): void {
  debugLog("report_error", reason);
  const { fn } = (reason ?? {}) as { fn?: unknown };
  const message = typeof reason === "string" ? reason : `Something failed${typeof fn === "string" ? ` in ${fn}` : ""}`;
  void reportClientError({ kind: KIND, message, error: reason instanceof Error ? reason : undefined });
}

/** Reports an error, unless it only means that a request was canceled. */
export function reportCaughtError(error: unknown): void {
  if (codeOf(error) === REQUEST_CANCELED) return;
  void reportClientError({ kind: KIND, error, message: typeof error === "string" ? error : "" });
}
