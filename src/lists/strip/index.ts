/** The panel strip: the row of open folders, and what the page sets up around it */
export { dampToward } from "./damp-toward.ts";
export { definePanelStrip } from "./define-panel-strip.ts";
export type { PanelMode } from "./panel-entry.ts";
export type {
  MotionResult,
  PanelReservation,
  PanelStrip,
  PresentOptions,
  RevealOptions,
  StripRequest,
} from "./panel-strip.ts";
export type { LaidOutPanel, PanelAlign, PanelStripFrame } from "./panel-strip-motion.ts";
export type { StripScrollPort } from "./scroll-port.ts";
export { setStyle } from "./set-style.ts";
export {
  COMPACT_LAYOUT,
  getColumnHapticsEnabled,
  getColumnSnapEnabled,
  setColumnHapticsEnabled,
  setColumnSnapEnabled,
  supportsColumnSnap,
} from "./strip-settings.ts";
