/** The calculations for an overlay scrollbar: the length and position of its thumb, and where dragging it scrolls to */

/** Within this distance of the edge, the pointer reveals a scrollbar. */
export const NEAR_ZONE = 30;
/** How long a scrollbar is shown after scrolling, in milliseconds */
export const SHOWN_TIME = 800;

const MIN_THUMB_LENGTH = 24;

/** Lengths are CSS pixels along the axis. */
export interface ScrollbarGeometry {
  boolVertical: boolean;
  /** The visible length. */
  intClientSize: number;
  /** The scrollable length, at least the visible one */
  intScrollSize: number;
  intScrollPosition: number;
  intMaxScrollPosition: number;
  intTrackSize: number;
  intThumbSize: number;
  /** How far the thumb can move */
  intThumbTravel: number;
  /** An overflow of one pixel or less doesn't count. */
  boolScrollable: boolean;
}

/** Calculates the geometry of one axis. */
export function scrollbarGeometry(
  boolVertical: boolean,
  intClientSize: number,
  scrollSize: number,
  intScrollPosition: number,
  intTrackSize: number,
): ScrollbarGeometry {
  const intScrollSize = Math.max(intClientSize, scrollSize);
  const intMaxScrollPosition = intScrollSize - intClientSize;
  const share = intScrollSize ? intClientSize / intScrollSize : 0;
  const intThumbSize = Math.max(MIN_THUMB_LENGTH, Math.round(intTrackSize * share));
  return {
    boolVertical,
    intClientSize,
    intScrollSize,
    intScrollPosition,
    intMaxScrollPosition,
    intTrackSize,
    intThumbSize,
    intThumbTravel: Math.max(0, intTrackSize - intThumbSize),
    boolScrollable: intMaxScrollPosition > 1,
  };
}

/** The position of the thumb on its track */
export function thumbOffset({ intMaxScrollPosition, intScrollPosition, intThumbTravel }: ScrollbarGeometry): number {
  return intMaxScrollPosition > 0 ? Math.round((intScrollPosition / intMaxScrollPosition) * intThumbTravel) : 0;
}

/** The scroll position that moves the thumb to this position on its track */
export function scrollPositionOfThumb(offset: number, geometry: ScrollbarGeometry): number {
  const { intMaxScrollPosition, intThumbTravel } = geometry;
  if (!intThumbTravel) return 0;
  return (Math.min(intThumbTravel, Math.max(0, offset)) / intThumbTravel) * intMaxScrollPosition;
}

/** Where an element begins and ends in the window */
export function extentOf(element: Element, axis: "x" | "y"): [start: number, end: number] {
  const { bottom, left, right, top } = element.getBoundingClientRect();
  return axis === "y" ? [top, bottom] : [left, right];
}
