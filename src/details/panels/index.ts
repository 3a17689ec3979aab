/** Panels that slide open in the details of a bookmark, animated rows, and the notice that follows an action */
export { showActionNotice } from "./action-notice.ts";
export { whenNotTypingBelow } from "./keep-cursor.ts";
export { loadForButton } from "./load-for-button.ts";
export { slideClose, slideOpen } from "./slide.ts";
export { SlidePanel, toggleSlidePanel } from "./slide-panel.ts";
