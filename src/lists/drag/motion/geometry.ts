/**
 * The positions of rows in their lists, independent of animations. Lists may be scaled, so lengths are in their own
 * pixels.
 */

export interface ListOrigin {
  /** The left edge of the list's rows in the window */
  left: number;
  top: number;
  /** How many pixels of the window one pixel of the list takes */
  scale: number;
}

export interface Place {
  left: number;
  top: number;
}

export function originOf(list: HTMLElement): ListOrigin {
  const { left, top, width } = list.getBoundingClientRect();
  const scale = width / list.offsetWidth || 1;
  return { left: left + scale * Number.parseFloat(getComputedStyle(list).paddingLeft), top, scale };
}

/** Returns how far an element is from its place while it glides there. */
export function shiftOf(element: HTMLElement): Place {
  const { transform } = getComputedStyle(element);
  if (transform === "none") return { left: 0, top: 0 };
  const { e, f } = new DOMMatrixReadOnly(transform);
  return { left: e, top: f };
}

/** The current position of an element in its list, including animations */
export function visiblePlaceIn({ left, scale, top }: ListOrigin, element: HTMLElement): Place {
  const seen = element.getBoundingClientRect();
  return { left: (seen.left - left) / scale, top: (seen.top - top) / scale };
}

/** The final position of an element in its list */
export function placeIn(origin: ListOrigin, element: HTMLElement): Place {
  const seen = visiblePlaceIn(origin, element);
  const shift = shiftOf(element);
  return { left: seen.left - shift.left, top: seen.top - shift.top };
}
