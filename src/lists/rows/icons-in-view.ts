/**
 * Loads the icons of rows when somebody is about to see them: a jump to the end of a long list would otherwise ask for
 * thousands before those that are looked at. Where a row lies is known from its number, since watching each for its coming
 * into view takes longer than scrolling.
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
  const list = listOf(panel);
  const { top } = list.getBoundingClientRect();
  const height = rowHeight() * (strip.state?.scale ?? 1);
  const first = Math.max(0, Math.floor((view.top - top) / height) - AHEAD);
  const last = Math.min(list.children.length, Math.ceil((view.bottom - top) / height) + AHEAD);
  for (let index = first; index < last; index++) {
    const row = list.children[index]!;
    if (!waiting.delete(row)) continue;
    const record = account.stack[panelId(panel)]?.[rowId(row)]?.[0];
    if (record) updateListIcon(record, [row]);
  }
}
