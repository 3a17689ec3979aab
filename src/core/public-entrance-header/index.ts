/** What others may use of `src/core/public-entrance-header/`. */
export { makeEntranceDialog } from "./entrance-dialog.ts";
export { definePublicEntranceHeader } from "./public-entrance-header.ts";
