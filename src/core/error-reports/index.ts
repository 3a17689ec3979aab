/** What others may use of `src/core/error-reports/`. */
export { reportCaughtError, reportError } from "./caught-errors.ts";
export { type ClientErrorReport, installClientErrorHooks, reportClientError } from "./client-errors.ts";
