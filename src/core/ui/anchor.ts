/** Positions floating elements relative to the ones they belong to. */
let names = 0;

/**
 * Allows the styles of an element to position it relative to another one with `anchor()` and `position-area`, even if
 * that one moves.
 */
export function anchorTo(anchor: HTMLElement, element: HTMLElement): void {
  const name = anchor.style.getPropertyValue("anchor-name") || `--anchor-${++names}`;
  anchor.style.setProperty("anchor-name", name);
  element.style.setProperty("position-anchor", name);
  if (CSS.supports("top", "anchor(top)")) return;
  // Older versions of Safari and Firefox show it below the anchor's current place.
  const { bottom, left } = anchor.getBoundingClientRect();
  Object.assign(element.style, { top: `${bottom}px`, left: `${left}px` });
}
