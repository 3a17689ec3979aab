/**
 * Loads the icons of rows when somebody is about to see them: a jump to the end of a long list would otherwise ask for
 * thousands before those that are looked at.
 */
import { type AccountChanges, account, onAccountChange } from "../../server/state/index.ts";
import { folderPanels, panelId, panelStrip, rowId, rowsIn } from "../panels/panels.ts";
import { rowsInView } from "../panels/rows-in-view.ts";
import { markLateRows } from "./mark-rows.ts";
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

/** Has all open lists load their icons anew when these are stored under other names, as after a change of the account's key. */
export function installIconRenewal(): void {
  const renew = ({ step }: AccountChanges["encryption"]) => {
    if (step !== "key-changed") return;
    for (const row of folderPanels().flatMap(rowsIn)) waiting.add(row);
    loadIconsInView();
  };
  onAccountChange("encryption", renew, new AbortController().signal);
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
  // Their places first: an icon that comes in between would have them all laid out again.
  const rows = rowsInView(panel, AHEAD);
  markLateRows(rows);
  for (const row of rows) {
    if (!waiting.delete(row)) continue;
    const record = account.stack[panelId(panel)]?.[rowId(row)]?.[0];
    if (record) updateListIcon(record, [row]);
  }
}
