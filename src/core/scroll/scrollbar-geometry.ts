/** The arithmetic of an overlay scrollbar: how long its thumb is, where it lies, and where a drag scrolls to. */

/** So close to its edge the pointer brings a scrollbar forward. */
export const NEAR_ZONE = 30;
/** So long a scrollbar shows after somebody has scrolled, in milliseconds. */
export const SHOWN_TIME = 800;

const SHORTEST_THUMB = 24;

/** Lengths are CSS pixels along the axis. */
export interface ScrollbarGeometry {
  boolVertical: boolean;
  /** The visible length. */
  intClientSize: number;
  /** The scrollable length, never below the visible one. */
  intScrollSize: number;
  intScrollPosition: number;
  intMaxScrollPosition: number;
  intTrackSize: number;
  intThumbSize: number;
  /** How far the thumb can move. */
  intThumbTravel: number;
  /** An overflow of one pixel or less doesn't count. */
  boolScrollable: boolean;
}

/** The measurements of one axis. */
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
  const intThumbSize = Math.max(SHORTEST_THUMB, Math.round(intTrackSize * share));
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

/** Where the thumb begins on its track. */
export function thumbOffset({ intMaxScrollPosition, intScrollPosition, intThumbTravel }: ScrollbarGeometry): number {
  return intMaxScrollPosition > 0 ? Math.round((intScrollPosition / intMaxScrollPosition) * intThumbTravel) : 0;
}

/** The scroll position that brings the thumb to a place on its track. */
export function scrollPositionOfThumb(offset: number, geometry: ScrollbarGeometry): number {
  const { intMaxScrollPosition, intThumbTravel } = geometry;
  if (!intThumbTravel) return 0;
  return (Math.min(intThumbTravel, Math.max(0, offset)) / intThumbTravel) * intMaxScrollPosition;
}

/** Where an element begins and ends in the window. */
export function extentOf(element: Element, axis: "x" | "y"): [start: number, end: number] {
  const { bottom, left, right, top } = element.getBoundingClientRect();
  return axis === "y" ? [top, bottom] : [left, right];
}
