/** The row in which a bookmark's media play. It is loaded when somebody first opens one. */
export { mountMediaRow } from "./media-row.ts";
