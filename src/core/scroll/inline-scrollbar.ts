/** An overlay scrollbar and edge shadows for a scroll area inside the page: a list, a popover's content, a strip. */
import { makeScrollbarTrack, OverlayScrollbars } from "./overlay-scrollbars.ts";
import { attachScrollShadows, type ScrollAxis, type ShadowFrame } from "./scroll-shadows.ts";

const AREA_CLASS = "bookmark-manager-inline-scroll-area";
const HOST_CLASS = "bookmark-manager-inline-scroll";

/** How long after a turn of the wheel or a key a scroll counts as somebody's own. */
const INPUT_TIME = 250;

/**
 * Gives a scroll area a scrollbar, which is drawn inside its parent. Called once for each area; the returned function takes
 * the scrollbar away.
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
      // The area need not fill its parent: the track runs along the area's own edge.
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
