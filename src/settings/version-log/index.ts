/** The changes in each release of the application: the whole history, and short lists */
export { type AppStatusVersionLogElement, createAppStatusVersionLog } from "./app-status-version-log.ts";
export { createVersionLog } from "./version-log.ts";
