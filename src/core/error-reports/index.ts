/** Reporting errors to the server */
export { reportCaughtError, reportError } from "./caught-errors.ts";
export { type ClientErrorReport, installClientErrorHooks, reportClientError } from "./client-errors.ts";
