/** The end of the application, as far as it can be taken back. */
export { takeBackQuitting } from "./quitting.ts";
export { completeSaves, keepUnsavedEdits } from "./unsaved-edits.ts";
