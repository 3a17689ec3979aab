/** Shared code for scrolling and for floating elements */
export { makeDecoration } from "./decoration.ts";
export { attachInlineScrollbar } from "./inline-scrollbar.ts";
export { observeLayoutChanges } from "./layout-observer.ts";
export { makeScrollbarTrack, OverlayScrollbars } from "./overlay-scrollbars.ts";
export { createScrollActivityMarker, type ScrollActivityMarker } from "./scroll-activity-marker.ts";
export { attachScrollShadows } from "./scroll-shadows.ts";
export { installScrollViewport } from "./scroll-viewport.ts";
export {
  extentOf,
  NEAR_ZONE,
  type ScrollbarGeometry,
  SHOWN_TIME,
  scrollbarGeometry,
  scrollPositionOfThumb,
  thumbOffset,
} from "./scrollbar-geometry.ts";
export { visibleViewportRect } from "./viewport-rect.ts";
