/** Panels that slide open in the details of a bookmark, and the notice that follows an action. */
export type { showActionNotice } from "./action-notice.ts";
export type { slideClose, slideOpen } from "./slide.ts";
export type { SlidePanel, toggleSlidePanel } from "./slide-panel.ts";
