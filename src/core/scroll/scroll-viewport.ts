/**
 * An element that scrolls the whole page, with our own scrollbars at the edges of the window. It is larger than the
 * window, so that its native scrollbars are outside. While it is installed, it replaces the window in all code that
 * scrolls or measures the page. A panel strip does the same itself, with its own scrollbars.
 */
import { makeDecoration } from "./decoration.ts";
import { makeScrollbarTrack, OverlayScrollbars } from "./overlay-scrollbars.ts";
import type { ScrollAxis } from "./scroll-shadows.ts";

const VIEWPORT_ID = "bookmarkManagerScrollViewport";
const VIEWPORT_CLASS = "bookmark-manager-scroll-viewport";
const SCROLLBARS_ID = "bookmarkManagerScrollbars";

/** How much the viewport is larger than the window. The stylesheet contains the same value. */
const BLEED = 30;

let removeCurrent: (() => void) | undefined;

/**
 * Makes an element the page's scroll viewport, by default the one of the manager page. This ends when the returned
 * function is called, the screen is left or another viewport is installed.
 */
export function installScrollViewport(viewport: HTMLElement | null = document.getElementById(VIEWPORT_ID)): () => void {
  removeCurrent?.();
  if (!viewport) return () => {};

  const { body } = document;
  const isMarked = viewport.id !== VIEWPORT_ID && !viewport.classList.contains(VIEWPORT_CLASS);
  if (isMarked) viewport.classList.add(VIEWPORT_CLASS);
  const found = document.getElementById(SCROLLBARS_ID);
  const container = found ?? makeContainer();
  if (!found) body.append(container);
  window.__dovenixScrollViewport = viewport;
  window.__dovenixScrollViewportBleed = BLEED;

  const track = (axis: ScrollAxis) => container.querySelector<HTMLElement>(`.bookmark-manager-scrollbar-${axis}`)!;
  const scrollbars = new OverlayScrollbars({
    scroller: viewport,
    tracks: { x: track("x"), y: track("y") },
    flagged: body,
    classes: {
      scrolling: "bookmark-manager-scrollbar-scrolling",
      near: "bookmark-manager-scrollbar-near",
      dragging: "bookmark-manager-scrollbar-dragging",
      growing: "bookmark-manager-scrollbar-growing",
    },
    lengths: (axis) =>
      axis === "y"
        ? [window.innerHeight, viewport.scrollHeight - BLEED]
        : [window.innerWidth, viewport.scrollWidth - BLEED],
    observed: [document.getElementById("menuStack")],
    onScroll() {
      // Floating elements update their positions.
      window.dispatchEvent(new Event("dovenix-viewport-scroll"));
      return true;
    },
  });

  const remove = () => {
    if (removeCurrent !== remove) return;
    removeCurrent = undefined;
    body.removeEventListener("unload", remove);
    scrollbars.destroy();
    delete window.__dovenixScrollViewport;
    delete window.__dovenixScrollViewportBleed;
    if (isMarked) viewport.classList.remove(VIEWPORT_CLASS);
    if (!found) container.remove();
  };
  body.addEventListener("unload", remove);
  removeCurrent = remove;
  return remove;
}

function makeContainer(): HTMLElement {
  const container = makeDecoration("");
  container.id = SCROLLBARS_ID;
  for (const axis of ["x", "y"]) {
    container.append(makeScrollbarTrack(`bookmark-manager-scrollbar bookmark-manager-scrollbar-${axis}`));
  }
  return container;
}
