/** On which side of its anchor a popover opens. */

/** Below as long as a few options have room there, even if the list then scrolls. All lengths are in pixels. */
export function shouldOpenAbove(needed: number, roomBelow: number, roomAbove: number, enoughBelow = 160): boolean {
  if (![needed, roomBelow, roomAbove, enoughBelow].every(Number.isFinite) || enoughBelow < 0) return false;
  return needed > roomBelow && roomBelow < enoughBelow && roomAbove > roomBelow;
}
