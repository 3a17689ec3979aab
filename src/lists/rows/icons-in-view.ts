/**
 * Loads the icons of rows when somebody is about to see them: a jump to the end of a long list would otherwise ask for
 * thousands before those that are looked at. Rows lie in their order, so few of them have to be asked for their places: watching
 * each for its coming into view takes longer than scrolling.
 */
import { account } from "../../server/state/index.ts";
import { folderPanels, listOf, panelId, panelStrip, rowHeight, rowId } from "../panels/panels.ts";
import { updateListIcon } from "./row.ts";

/** How many rows around the visible ones get theirs too. */
const AHEAD = 10;

/** Rows without their icon yet. */
const waiting = new WeakSet<Element>();
let isScheduled = false;

/** Puts off a new row's icon until the row comes near the visible part of its list. */
export function loadIconLater(row: Element): void {
  waiting.add(row);
}

/** Loads, with the next frame, the icons that are in view by then. */
export function loadIconsInView(): void {
  if (isScheduled) return;
  isScheduled = true;
  requestAnimationFrame(() => {
    isScheduled = false;
    const strip = panelStrip();
    if (strip) for (const panel of folderPanels()) loadIconsOf(panel);
  });
}

function loadIconsOf(panel: HTMLElement): void {
  const strip = panelStrip();
  const view = (strip.verticalScrollElementFor(panel) ?? strip).getBoundingClientRect();
  const ahead = AHEAD * rowHeight() * (strip.state?.scale ?? 1);
  // Their places first: an icon that comes in between would have them all laid out again.
  const rows = rowsBetween(listOf(panel).children, view.top - ahead, view.bottom + ahead);
  for (const row of rows) {
    if (!waiting.delete(row)) continue;
    const record = account.stack[panelId(panel)]?.[rowId(row)]?.[0];
    if (record) updateListIcon(record, [row]);
  }
}

/** The rows that show between two heights of the window. A filter may hide others among them. */
function rowsBetween(rows: HTMLCollection, top: number, bottom: number): Element[] {
  const found: Element[] = [];
  for (let index = firstBelow(rows, top); index < rows.length; index++) {
    const { height, y } = rows[index]!.getBoundingClientRect();
    if (height && y >= bottom) break;
    if (height) found.push(rows[index]!);
  }
  return found;
}

/** The place of the first row that ends below a height. */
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
