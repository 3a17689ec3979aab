/**
 * The page's error reporter. Code that catches an unexpected error passes it to `reportClientError`. Uncaught errors
 * are reported automatically once the page has installed the hooks, which is the first thing it does.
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
    /** May handle an error itself, for example by showing what to do. The error is then not reported. */
    __dovenixRecovery?: { handlesError(error: unknown): boolean };
    __dovenixErrorHooks?: boolean;
  }
}

/** Browsers report this when a ResizeObserver has to wait for the next frame. It is harmless. */
const SIZES_FOLLOW = "ResizeObserver loop";

const reporter = createClientErrorReporter({
  mode: SENDING,
  apiUrl: serverAddress,
  appVersion: __APP_VERSION__,
  buildMedium: isOutsideDesktop ? "browser" : "desktop",
});

/**
 * Windows that the user is leaving. Safari then first cancels what is still loading, and denies access to storage. That
 * isn't a fault.
 */
const leaving = new WeakSet<Window>();

/** Reports an error to the developers. Resolves with whether the server accepted the report; never rejects. */
export const reportClientError: typeof reporter.reportClientError = async (details, options) => {
  // In a frame on another site, browsers deny access to storage. That isn't a fault.
  if (leaving.has(window) || (details.error instanceof DOMException && isForeignFrame())) return false;
  return reporter.reportClientError(details, options);
};

/** Reports errors that a window's scripts don't catch. Returns false if the window already has these hooks. */
export function installClientErrorHooks(view: Window | undefined, options: ClientErrorOptions = {}): boolean {
  if (!view?.addEventListener || view.__dovenixErrorHooks) return false;
  view.__dovenixErrorHooks = true;

  for (const type of ["beforeunload", "pagehide"]) {
    view.addEventListener(type, () => {
      leaving.add(view);
      // The user may decide to stay, or come back.
      setTimeout(() => leaving.delete(view), 1000);
    });
  }
  const report = (event: Event, details: ClientErrorReport) => {
    if (codeOf(details.error) === REQUEST_CANCELED) event.preventDefault();
    else if (!leaving.has(view) && !view.__dovenixRecovery?.handlesError(details.error)) {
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
