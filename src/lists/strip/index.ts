/** The panel strip: the row of open folders, and what the page sets up around it */
export { dampToward } from "./damp-toward.ts";
export { definePanelStrip } from "./define-panel-strip.ts";
export type { PanelReservation, PanelStrip, RevealOptions, StripRequest } from "./panel-strip.ts";
export { setStyle } from "./set-style.ts";
export {
  COMPACT_LAYOUT,
  getColumnHapticsEnabled,
  getColumnSnapEnabled,
  setColumnHapticsEnabled,
  setColumnSnapEnabled,
  supportsColumnSnap,
} from "./strip-settings.ts";
