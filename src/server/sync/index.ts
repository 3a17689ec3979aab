/** The sync engine keeps the page's copy of an account up to date with the server and other windows. */
export { installSyncEngine } from "./engine.ts";
export { type Destination, moveStackItem, moveStackItems, placeIn, type WantedMove } from "./move-item.ts";
export { notifyWindowsOf } from "./pings.ts";
export { insertAddedItems, saveItems } from "./post-to-account.ts";
