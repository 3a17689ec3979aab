/** Where rows lie in their lists, whatever moves them at the moment. Lists may be scaled: lengths are in their own pixels. */

export interface ListOrigin {
  /** Where the list's rows begin, in pixels of the window. */
  left: number;
  top: number;
  /** How large a pixel of the list is in the window. */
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

/** How far an element is from its place, while it glides there. */
export function shiftOf(element: HTMLElement): Place {
  const { transform } = getComputedStyle(element);
  if (transform === "none") return { left: 0, top: 0 };
  const { e, f } = new DOMMatrixReadOnly(transform);
  return { left: e, top: f };
}

/** Where an element of a list is seen. */
export function seenIn({ left, scale, top }: ListOrigin, element: HTMLElement): Place {
  const seen = element.getBoundingClientRect();
  return { left: (seen.left - left) / scale, top: (seen.top - top) / scale };
}

/** Where an element of a list belongs. */
export function placeIn(origin: ListOrigin, element: HTMLElement): Place {
  const seen = seenIn(origin, element);
  const shift = shiftOf(element);
  return { left: seen.left - shift.left, top: seen.top - shift.top };
}
