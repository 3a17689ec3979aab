/** The header of the sign-in pages */
export { makeEntranceDialog } from "./entrance-dialog.ts";
export { definePublicEntranceHeader } from "./public-entrance-header.ts";
