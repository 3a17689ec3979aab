/** Decides on which side of its anchor a popover opens. */

/**
 * It opens below as long as there is room for a few options, even if the list has to scroll. All lengths are in pixels.
 */
export function shouldOpenAbove(needed: number, roomBelow: number, roomAbove: number, enoughBelow = 160): boolean {
  if (![needed, roomBelow, roomAbove, enoughBelow].every(Number.isFinite) || enoughBelow < 0) return false;
  return needed > roomBelow && roomBelow < enoughBelow && roomAbove > roomBelow;
}
