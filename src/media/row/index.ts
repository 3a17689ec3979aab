/** The row in which a bookmark's media play. Loaded when one is first opened. */
export { mountMediaRow } from "./media-row.ts";
