/**
 * The page's error reporter. Whoever catches an error that nobody expected passes it to `reportClientError`; uncaught
 * ones find their way here by themselves once a page has installed the hooks, which is the first thing it does.
 */
import { serverAddress } from "../addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../errors/index.ts";
import { isForeignFrame, isOutsideDesktop } from "../preferences/index.ts";
import { type ClientErrorOptions, type ClientErrorReport, createClientErrorReporter, SENDING } from "./reporter.ts";

export type { ClientErrorReport };

/** Set by the build. */
declare const __APP_VERSION__: string;

declare global {
  interface Window {
    /** May take an error over, such as to show a way out of it; it is then not reported. */
    __dovenixRecovery?: { handlesError(error: unknown): boolean };
    __dovenixErrorHooks?: boolean;
  }
}

/** So browsers say that observers of sizes hear of the last changes with the next picture, which is no fault. */
const SIZES_FOLLOW = "ResizeObserver loop";

const reporter = createClientErrorReporter({
  mode: SENDING,
  apiUrl: serverAddress,
  appVersion: __APP_VERSION__,
  buildMedium: isOutsideDesktop ? "browser" : "desktop",
});

/** Reports an error to the makers. Resolves with whether the server took the report; never rejects. */
export const reportClientError: typeof reporter.reportClientError = async (details, options) => {
  // On pages of others, browsers deny a frame what it wants to keep, and nobody can do anything about it.
  if (details.error instanceof DOMException && isForeignFrame()) return false;
  return reporter.reportClientError(details, options);
};

/** Reports what a window's scripts don't catch. Answers false for a window that has these hooks already. */
export function installClientErrorHooks(view: Window | undefined, options: ClientErrorOptions = {}): boolean {
  if (!view?.addEventListener || view.__dovenixErrorHooks) return false;
  view.__dovenixErrorHooks = true;

  const report = (event: Event, details: ClientErrorReport) => {
    if (codeOf(details.error) === REQUEST_CANCELED) event.preventDefault();
    else if (!view.__dovenixRecovery?.handlesError(details.error)) {
      void reportClientError(details, { location: view.location, ...options, filterExternalExtensions: true });
    }
  };
  view.addEventListener("error", (event) => {
    const { colno, error, filename, lineno, message } = event;
    if (!error && message.startsWith(SIZES_FOLLOW)) return;
    if (message || error)
      report(event, { kind: "error", error, message, source: filename, line: lineno, column: colno });
  });
  view.addEventListener("unhandledrejection", (event) => {
    const error: unknown = event.reason;
    report(event, { kind: "unhandled_rejection", error, message: typeof error === "string" ? error : "" });
  });
  return true;
}
