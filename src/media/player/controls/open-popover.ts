/** What everything that hangs open from a control does alike: it follows its control, and goes when people go on elsewhere. */
import type { MenuPopover } from "./menu-popover.ts";

/** The page's own scrolling tells of itself by this event. */
const PAGE_SCROLLS = "dovenix-viewport-scroll";

/** Calls back when somebody presses, or moves the focus to, anything but these elements. */
export function whenLeft(elements: readonly HTMLElement[], signal: AbortSignal, leave: () => void): void {
  const follow = (event: Event) => {
    const path = event.composedPath();
    if (!elements.some((element) => path.includes(element))) leave();
  };
  document.addEventListener("pointerdown", follow, { signal, capture: true });
  document.addEventListener("focusin", follow, { signal });
}

/** Keeps a popover at its control while the page moves. */
export function followPage(popover: MenuPopover, signal: AbortSignal): void {
  document.addEventListener("scroll", popover.boundViewportPosition, { signal, capture: true });
  for (const type of ["resize", PAGE_SCROLLS]) window.addEventListener(type, popover.boundViewportPosition, { signal });
}
