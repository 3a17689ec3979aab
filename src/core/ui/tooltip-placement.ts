/**
 * Calculates the position of the page's tooltip: below its anchor, unless there is only room above or the anchor
 * prefers that.
 */

export interface TooltipPlacement {
  left: number;
  top: number;
  /** The position of the arrow, from the tooltip's left edge */
  arrowLeft: number;
  above: boolean;
}

type Size = Pick<DOMRect, "width" | "height">;

/** The distance between anchor and tooltip, including the arrow */
const DISTANCE = 11;
/** The space that a tooltip needs in addition to its height */
const ROOM = 18;
/** The distance to the window's sides */
const MARGIN = 8;
/** The distance between the arrow and the tooltip's corners */
const ARROW_MARGIN = 10;

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** Calculates the position of a tooltip. All lengths are in pixels of the visible area. */
export function placeTooltip(
  anchor: Size & Pick<DOMRect, "left" | "top">,
  tooltip: Size,
  window: Size,
  preferAbove: boolean,
): TooltipPlacement {
  const bottom = anchor.top + anchor.height;
  const needed = tooltip.height + ROOM;
  const above = anchor.top >= needed && (preferAbove || window.height - bottom < needed);
  const middle = anchor.left + anchor.width / 2;
  const left = clamp(middle - tooltip.width / 2, MARGIN, Math.max(MARGIN, window.width - tooltip.width - MARGIN));
  const arrowMargin = Math.min(ARROW_MARGIN, tooltip.width / 2);
  return {
    left,
    top: above ? anchor.top - tooltip.height - DISTANCE : bottom + DISTANCE,
    arrowLeft: clamp(middle - left, arrowMargin, tooltip.width - arrowMargin),
    above,
  };
}
