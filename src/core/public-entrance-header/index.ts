/** What others may use of `src/core/public-entrance-header/`. */
export { definePublicEntranceHeader } from "./public-entrance-header.ts";
