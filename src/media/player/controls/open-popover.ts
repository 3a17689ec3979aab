/** What all popovers of the controls share: they follow their control, and close when the user continues elsewhere. */
import type { MenuPopover } from "./menu-popover.ts";

/** Dispatched when the page itself scrolls. */
const PAGE_SCROLLS = "dovenix-viewport-scroll";

/** Calls back when the user clicks or focuses anything outside these elements. */
export function onInteractionOutside(elements: readonly HTMLElement[], signal: AbortSignal, leave: () => void): void {
  const follow = (event: Event) => {
    const path = event.composedPath();
    if (!elements.some((element) => path.includes(element))) leave();
  };
  document.addEventListener("pointerdown", follow, { signal, capture: true });
  document.addEventListener("focusin", follow, { signal });
}

/** Updates the position of a popover while the page scrolls or changes its size. */
export function followPage(popover: MenuPopover, signal: AbortSignal): void {
  document.addEventListener("scroll", popover.boundViewportPosition, { signal, capture: true });
  for (const type of ["resize", PAGE_SCROLLS]) window.addEventListener(type, popover.boundViewportPosition, { signal });
}
