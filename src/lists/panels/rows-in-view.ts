/**
 * Finds the visible rows. They are in order, so only a few positions have to be measured. Observing every row would
 * take longer than scrolling.
 */
import { listOf, panelStrip, rowHeight } from "./panels.ts";

/** The visible rows of a panel, and this many on either side. A filter may hide some of them. */
export function rowsInView(panel: HTMLElement, ahead: number): HTMLElement[] {
  const strip = panelStrip();
  const view = (strip.verticalScrollElementFor(panel) ?? strip).getBoundingClientRect();
  const more = ahead * rowHeight() * (strip.state?.scale ?? 1);
  const [top, bottom] = [view.top - more, view.bottom + more];
  const rows = listOf(panel).children;
  const found: HTMLElement[] = [];
  for (let index = firstBelow(rows, top); index < rows.length; index++) {
    const { height, y } = rows[index]!.getBoundingClientRect();
    if (height && y >= bottom) break;
    if (height) found.push(rows[index] as HTMLElement);
  }
  return found;
}

/** Returns the index of the first row whose bottom is below a height. */
function firstBelow(rows: HTMLCollection, top: number): number {
  let low = 0;
  let high = rows.length;
  while (low < high) {
    const middle = Math.floor((low + high) / 2);
    let shown = middle;
    while (shown < high && !rows[shown]!.getBoundingClientRect().height) shown++;
    if (shown < high && rows[shown]!.getBoundingClientRect().bottom <= top) low = shown + 1;
    else high = middle;
  }
  return low;
}
