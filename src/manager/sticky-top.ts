/** The rule by which lists stay in view while the page scrolls. */

/** How far above the window's end the end of a long list comes to rest, in pixels. */
const END_MARGIN = 40;

/** Where a sticky list stands once the page has scrolled. Only a list that is longer than the window moves. */
export function stickyTop(top: number, scrolledBy: number, windowHeight: number, listHeight: number): number {
  const limit = windowHeight - (listHeight + END_MARGIN);
  return limit < 0 ? Math.min(0, Math.max(limit, top - scrolledBy)) : top;
}
