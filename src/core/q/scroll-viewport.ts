/**
 * The element in which the manager page scrolls in place of the window. Whoever installs one publishes it on the window,
 * and everything of `q` that measures or scrolls the page takes it into account from then on.
 */
import { isNode } from "./records.ts";

/** What scrolls: an element, or something that behaves like one. */
export interface ScrollViewport {
  scrollLeft: number;
  scrollTop: number;
  readonly scrollWidth: number;
  readonly scrollHeight: number;
  scrollTo(options: ScrollToOptions): void;
  /** The element that scrolls vertically around a node, where that isn't the viewport itself. */
  verticalScrollElementFor?(node: Node): Element | null;
}

declare global {
  interface Window {
    __dovenixScrollViewport?: ScrollViewport;
    /** By how many pixels the viewport is larger than the window. */
    __dovenixScrollViewportBleed?: number;
  }
}

/** The page's scroll viewport, if one is installed. */
export function scrollViewport(): ScrollViewport | null {
  return window.__dovenixScrollViewport ?? null;
}

/** By how many pixels the scroll viewport is larger than the window; 0 without one. */
export function scrollViewportBleed(): number {
  return window.__dovenixScrollViewportBleed ?? 0;
}

/** The element that scrolls vertically around a node of the page, where the scroll viewport names one. */
export function verticalScroller(node: unknown): Element | null {
  return (isNode(node) && scrollViewport()?.verticalScrollElementFor?.(node)) || null;
}
