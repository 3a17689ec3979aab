/**
 * An overlay scrollbar and edge shadows for a scroll area inside the page: a list, the content of a popover, a strip.
 */
import { makeScrollbarTrack, OverlayScrollbars } from "./overlay-scrollbars.ts";
import { attachScrollShadows, type ScrollAxis, type ShadowFrame } from "./scroll-shadows.ts";

const AREA_CLASS = "bookmark-manager-inline-scroll-area";
const HOST_CLASS = "bookmark-manager-inline-scroll";

/** For this long after the wheel or a key was used, scrolling counts as the user's. */
const INPUT_TIME = 250;

/**
 * Adds a scrollbar to a scroll area, drawn inside its parent. Call this once per area. The returned function removes
 * the scrollbar.
 */
export function attachInlineScrollbar(area: HTMLElement | null | undefined, axis: ScrollAxis = "x"): () => void {
  const host = area?.parentElement;
  if (!area || !host) return () => {};

  area.classList.add(AREA_CLASS);
  host.classList.add(HOST_CLASS);
  const bar = axis === "y" ? "y" : "x";
  const track = makeScrollbarTrack(`bookmark-manager-inline-scrollbar bookmark-manager-inline-scrollbar-${bar}`);
  host.append(track);
  const shadows = attachScrollShadows(host);
  let frame: ShadowFrame | undefined;

  let inputTimer: ReturnType<typeof setTimeout> | undefined;
  const noteInput = () => {
    clearTimeout(inputTimer);
    inputTimer = setTimeout(() => {
      inputTimer = undefined;
    }, INPUT_TIME);
  };
  area.addEventListener("wheel", noteInput, { passive: true });
  area.addEventListener("keydown", noteInput, { passive: true });

  const scrollbars = new OverlayScrollbars({
    scroller: area,
    tracks: { [bar]: track },
    flagged: host,
    classes: { scrolling: "is-scrolling", near: "is-near", dragging: "is-dragging", growing: "is-content-growing" },
    hoverArea: host,
    lengths: () => (bar === "y" ? [area.clientHeight, area.scrollHeight] : [area.clientWidth, area.scrollWidth]),
    beforeFrame() {
      // The area may be smaller than its parent, so the track follows the area's own edge.
      frame = shadows.measure(area.getBoundingClientRect());
      const { height, left, top, width } = frame;
      Object.assign(
        track.style,
        bar === "y"
          ? { left: `${left + width}px`, top: `${top}px`, height: `${height}px` }
          : { left: `${left}px`, top: `${top + height}px`, width: `${width}px` },
      );
    },
    afterFrame(_axis, { intClientSize, intScrollPosition, intScrollSize }) {
      shadows.update(bar, intScrollPosition, intScrollSize, intClientSize, frame);
    },
    onScroll: (isDragging) => isDragging || inputTimer !== undefined,
  });

  return () => {
    clearTimeout(inputTimer);
    area.removeEventListener("wheel", noteInput);
    area.removeEventListener("keydown", noteInput);
    scrollbars.destroy();
    shadows.destroy();
    track.remove();
    area.classList.remove(AREA_CLASS);
    host.classList.remove(HOST_CLASS);
  };
}
