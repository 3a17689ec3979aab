/** What the application's releases have brought: the whole history, and short lists of it. */
export { type AppStatusVersionLogElement, createAppStatusVersionLog } from "./app-status-version-log.ts";
export { createVersionLog, type VersionLogElement } from "./version-log.ts";
