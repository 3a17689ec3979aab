/** Quitting the application, and canceling that */
export { cancelQuitting } from "./quitting.ts";
export { completeSaves, watchUnsavedEdits } from "./unsaved-edits.ts";
