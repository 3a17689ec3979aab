/** The sync engine: keeps the page's copy of an account in step with the server and with other windows. */
export { installSyncEngine } from "./engine.ts";
export { type MoveOptions, moveStackItem, type WantedMove } from "./move-item.ts";
export { saveItems } from "./post-to-account.ts";
