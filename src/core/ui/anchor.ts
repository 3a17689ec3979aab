/** Ties what floats over the page to what it belongs to. */
let names = 0;

/** Lets the styles of one element place it at another one, by `anchor()` and `position-area`, wherever that one moves. */
export function anchorTo(anchor: HTMLElement, element: HTMLElement): void {
  const name = anchor.style.getPropertyValue("anchor-name") || `--anchor-${++names}`;
  anchor.style.setProperty("anchor-name", name);
  element.style.setProperty("position-anchor", name);
}
