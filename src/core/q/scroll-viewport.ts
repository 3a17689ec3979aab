/**
 * The element that scrolls the manager page instead of the window. Once it is published on the window, all members of
 * `q` that measure or scroll the page use it.
 */
import { isNode } from "./records.ts";

/** What scrolls the page: an element, or an object that behaves like one */
export interface ScrollViewport {
  scrollLeft: number;
  scrollTop: number;
  readonly scrollWidth: number;
  readonly scrollHeight: number;
  scrollTo(options: ScrollToOptions): void;
  /** The element that scrolls vertically around a node, if that isn't the viewport itself */
  verticalScrollElementFor?(node: Node): Element | null;
}

declare global {
  interface Window {
    __dovenixScrollViewport?: ScrollViewport;
    /** How many pixels the viewport is larger than the window */
    __dovenixScrollViewportBleed?: number;
  }
}

/** The page's scroll viewport, if one is installed */
export function scrollViewport(): ScrollViewport | null {
  return window.__dovenixScrollViewport ?? null;
}

/** How many pixels the scroll viewport is larger than the window; 0 without one */
export function scrollViewportBleed(): number {
  return window.__dovenixScrollViewportBleed ?? 0;
}

/** The element that scrolls vertically around a node of the page, if the scroll viewport names one */
export function verticalScroller(node: unknown): Element | null {
  return (isNode(node) && scrollViewport()?.verticalScrollElementFor?.(node)) || null;
}
