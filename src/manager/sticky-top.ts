/** The rule by which lists stay in view while the page scrolls. */

/** How far above the window's end the end of a long list comes to rest, in pixels. */
const END_MARGIN = 32;

/** Where a sticky list stands once the page has scrolled. Only one that is longer than the room from its place to the window's end moves. */
export function stickyTop(top: number, scrolledBy: number, room: number, listHeight: number): number {
  const limit = room - (listHeight + END_MARGIN);
  return limit < 0 ? Math.min(0, Math.max(limit, top - scrolledBy)) : 0;
}
