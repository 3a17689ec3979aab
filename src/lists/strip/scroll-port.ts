/**
 * Lets scroll bars, the preview in the settings and the page's scroll functions use the panel strip like a scrolling
 * element, no matter where its positions are currently stored.
 */
import type { PanelStrip } from "./panel-strip.ts";
import type { ScrolledSurface } from "./panel-strip-scrollbars.ts";

export interface StripScrollPort extends ScrolledSurface {
  readonly verticalViewport: HTMLElement;
  /** Stops all animations. */
  interrupt(): void;
  /** Starts a pan. Returns false if the row doesn't snap; then it can be scrolled directly. */
  beginPan(): boolean;
  /** Ends a pan at a speed in pixels per second, after which the row snaps to a panel. */
  endPan(velocity?: number): void;
  scrollTo(options: ScrollToOptions): void;
  /** Returns the element that scrolls vertically around a node, null if all panels scroll together. */
  verticalFor(node: Node): HTMLElement | null;
  /** The same, under the name that `q` uses */
  verticalScrollElementFor(node: Node): HTMLElement | null;
}

/** Creates the strip's `scrollPort`. */
export function createScrollPort(strip: PanelStrip): StripScrollPort {
  const { columns, motion, viewport } = strip;
  const verticalFor = (node: Node) => (columns.isOn ? columns.scrollerOf(node) : null);
  const scrollAcross = (left: number) => {
    if (!strip.gridMode) {
      viewport.scrollLeft = left;
      strip.adoptScrolling();
    } else if (motion.panning) motion.panTo(left);
    else {
      strip.interrupt({ away: true });
      if (!motion.beginPan()) return;
      motion.panTo(left);
      motion.endPan();
    }
  };

  return {
    get scrollLeft() {
      return strip.gridMode ? motion.left : viewport.scrollLeft;
    },
    set scrollLeft(left) {
      scrollAcross(left);
    },
    get scrollTop() {
      return columns.target.scrollTop;
    },
    set scrollTop(top) {
      columns.target.scrollTop = top;
    },
    get scrollWidth() {
      return strip.gridMode ? (strip.state?.extent ?? 0) : viewport.scrollWidth;
    },
    get scrollHeight() {
      return columns.target.scrollHeight;
    },
    get clientWidth() {
      return viewport.clientWidth;
    },
    get clientHeight() {
      return viewport.clientHeight;
    },
    get verticalViewport() {
      return columns.target;
    },
    interrupt: () => strip.interrupt(),
    beginPan() {
      if (!strip.gridMode) return false;
      strip.interrupt({ away: true });
      columns.heldByPan = columns.verticalElement;
      return motion.beginPan();
    },
    endPan(velocity = 0) {
      columns.heldByPan = null;
      motion.endPan(velocity);
    },
    scrollTo({ left, top, ...options }) {
      if (!strip.gridMode) {
        viewport.scrollTo({ ...options, ...(left !== undefined && { left }), ...(top !== undefined && { top }) });
        strip.adoptScrolling();
        return;
      }
      const vertical = columns.heldByPan ?? columns.verticalElement;
      if (left !== undefined) scrollAcross(left);
      if (top !== undefined) vertical.scrollTo({ ...options, top });
    },
    verticalFor,
    verticalScrollElementFor: verticalFor,
  };
}
