/**
 * Loads the icons of rows shortly before they become visible. Otherwise, jumping to the end of a long list would load
 * thousands of others first.
 */
import { type AccountChanges, account, onAccountChange } from "../../server/state/index.ts";
import { folderPanels, panelId, panelStrip, rowId, rowsIn } from "../panels/panels.ts";
import { rowsInView } from "../panels/rows-in-view.ts";
import { markLateRows } from "./mark-rows.ts";
import { updateListIcon } from "./row.ts";

/** The number of rows before and after the visible ones whose icons are loaded as well */
const AHEAD = 10;

/** Rows whose icons haven't been requested yet */
const waiting = new WeakSet<Element>();
let isScheduled = false;

/** Postpones loading a new row's icon until the row is close to the visible part of its list. */
export function loadIconLater(row: Element): void {
  waiting.add(row);
}

/**
 * Loads the icons of all open lists again when their names have changed, for example after a change of the account's
 * key.
 */
export function installIconRenewal(): void {
  const renew = ({ step }: AccountChanges["encryption"]) => {
    if (step !== "key-changed") return;
    for (const row of folderPanels().flatMap(rowsIn)) waiting.add(row);
    loadIconsInView();
  };
  onAccountChange("encryption", renew, new AbortController().signal);
}

/** Loads the icons that are in view in the next frame. */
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
  // Update the classes first: an icon that is added in between would cause another layout of all rows.
  const rows = rowsInView(panel, AHEAD);
  markLateRows(rows);
  for (const row of rows) {
    if (!waiting.delete(row)) continue;
    const record = account.stack[panelId(panel)]?.[rowId(row)]?.[0];
    if (record) updateListIcon(record, [row]);
  }
}
