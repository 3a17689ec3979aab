/**
 * Calculates the scroll position of a row that scrolls horizontally: while it is dragged, while something is dragged
 * over it, and for revealing a part of it. All lengths are in pixels of the same coordinate system; if one isn't a
 * number, nothing moves.
 */

export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

const areFinite = (...values: number[]) => values.every(Number.isFinite);
const between = (value: number, most: number) => Math.min(Math.max(value, 0), most);

/** Whether a pointer has moved far enough, and more horizontally than vertically */
export function isHorizontalDrag(dx: number, dy: number, threshold = 6): boolean {
  if (!areFinite(dx, dy, threshold) || threshold < 0) return false;
  return Math.abs(dx) >= threshold && Math.abs(dx) > Math.abs(dy);
}

/** The scroll position of a row that is dragged with the pointer */
export function dragScrollPosition(startScroll: number, startPointer: number, pointer: number, most: number): number {
  if (!areFinite(startScroll, startPointer, pointer, most) || most < 0) return 0;
  return between(startScroll - (pointer - startPointer), most);
}

/**
 * How far a row scrolls in this frame while the pointer is near one of its ends. The nearer it is, the faster the row
 * scrolls.
 */
export function edgeAutoScrollStep(position: number, start: number, end: number, zone = 52, mostStep = 18): number {
  if (!areFinite(position, start, end, zone, mostStep) || end <= start || zone <= 0 || mostStep <= 0) return 0;
  const reach = Math.min(zone, (end - start) / 2);
  const step = (depth: number) => Math.round(mostStep * Math.min(1, depth / reach));
  if (position < start + reach) return -step(start + reach - position) || 0;
  return position > end - reach ? step(position - (end - reach)) : 0;
}

/** The scroll position at which an item is visible, with a small margin */
export function scrollToReveal(
  item: readonly [start: number, end: number],
  view: readonly [start: number, end: number],
  scroll: number,
  most: number,
  margin = 8,
): number {
  const farthest = Math.max(0, most || 0);
  const stay = between(scroll || 0, farthest);
  if (!areFinite(...item, ...view, scroll, most, margin) || most < 0 || margin < 0) return stay;
  if (item[1] <= item[0] || view[1] <= view[0]) return stay;
  const room = Math.min(margin, (view[1] - view[0]) / 2);
  const before = item[0] - (view[0] + room);
  const behind = item[1] - (view[1] - room);
  return between(scroll + (before < 0 ? before : Math.max(0, behind)), farthest);
}

/** The fraction of one range that is inside another */
function coveredShare(from: number, to: number, otherFrom: number, otherTo: number): number {
  if (!areFinite(from, to, otherFrom, otherTo) || to <= from || otherTo <= otherFrom) return 0;
  return between((Math.min(to, otherTo) - Math.max(from, otherFrom)) / (to - from), 1);
}

/** The visible fraction of an element within its scroll container and the window: 0 to 1 */
export function visibleFraction(element: Box, container: Box, viewport: Box): number {
  return Math.min(
    coveredShare(element.left, element.right, container.left, container.right),
    coveredShare(element.left, element.right, viewport.left, viewport.right),
    coveredShare(element.top, element.bottom, viewport.top, viewport.bottom),
  );
}

/**
 * Whether to hide a popover because its element is scrolled out of view. It is shown again at a larger fraction, to
 * avoid flickering at the edge.
 */
export function shouldHideForVisibility(fraction: number, wasHidden = false): boolean {
  if (!Number.isFinite(fraction)) return Boolean(wasHidden);
  return wasHidden ? fraction < 0.6 : fraction <= 0.4;
}
