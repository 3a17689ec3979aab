/** Where the page's tooltip stands beside its anchor: below, unless it fits only above or the anchor prefers that. */

export interface TooltipPlacement {
  left: number;
  top: number;
  /** Where the arrow points, from the tooltip's left edge. */
  arrowLeft: number;
  above: boolean;
}

type Size = Pick<DOMRect, "width" | "height">;

/** Between the anchor and the tooltip, arrow included. */
const DISTANCE = 11;
/** What a tooltip needs beyond its height on the side where it stands. */
const ROOM = 18;
/** To the window's sides. */
const MARGIN = 8;
/** From the arrow to the tooltip's corners. */
const ARROW_MARGIN = 10;

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** Places a tooltip. All lengths are in pixels of the visible area. */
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
