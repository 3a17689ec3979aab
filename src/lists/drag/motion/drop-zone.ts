/** Where a drop on a folder's row belongs: before the row, into the folder, or after the row. */
export type DropZone = "before" | "inside" | "after";

/** The share of a row's height that belongs to its neighbours, at the top and at the bottom. */
const EDGE = 0.125;
const NARROW_EDGE = 0.075;

/**
 * The zone at a height, in the coordinates of the row's rectangle. `compact` is for the folder that the drop already goes
 * into: a hand that trembles at its edge stays inside.
 */
export function dropZoneForPoint(
  y: number,
  { height, top }: Pick<DOMRectReadOnly, "height" | "top">,
  compact = false,
): DropZone {
  const edge = height * (compact ? NARROW_EDGE : EDGE);
  if (y - top < edge) return "before";
  return y - top < height - edge ? "inside" : "after";
}
