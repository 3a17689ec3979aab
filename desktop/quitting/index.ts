/** Quitting the application, and canceling that */
export { takeBackQuitting } from "./quitting.ts";
export { completeSaves, keepUnsavedEdits } from "./unsaved-edits.ts";
