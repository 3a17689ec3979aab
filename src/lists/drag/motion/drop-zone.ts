/** Where a drop on the row of a folder puts the item: before the row, into the folder, or after the row */
export type DropZone = "before" | "inside" | "after";

/** The share of a folder row's height at its top and bottom where a drop goes next to the folder instead of into it */
const EDGE = 0.125;
const NARROW_EDGE = 0.075;

/**
 * Returns the zone at a height, in the coordinates of the row's rectangle. `compact` is for the folder that the drop
 * already goes into: a trembling hand at its edge doesn't leave it.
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
