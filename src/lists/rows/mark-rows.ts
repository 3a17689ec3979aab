/**
 * Sets a class on many rows, for example on the selected ones. Visible rows get it immediately, others when they are
 * scrolled into view, because each change requires new styles, and a thousand of them would block the page.
 */
import { folderPanels, rowId } from "../panels/panels.ts";
import { rowsInView } from "../panels/rows-in-view.ts";

/** Up to this many rows are changed immediately. */
const MAX_IMMEDIATE_ROWS = 60;
/** The number of rows before and after the visible ones that are changed as well */
const AHEAD = 10;

/** Whether the rows of an item get the class */
type Verdict = (id: number) => boolean;

/** Rows that still have to be checked, by class name */
const waiting = new Map<string, WeakMap<HTMLElement, Verdict>>();

/** Sets or removes a class on rows. The state is checked again when a row becomes visible. */
export function markRows(rows: Iterable<HTMLElement>, name: string, isMarked: Verdict): void {
  const late = waiting.get(name) ?? new WeakMap<HTMLElement, Verdict>();
  waiting.set(name, late);
  const changing = [...rows].filter((row) => late.delete(row) || row.classList.contains(name) !== isMarked(rowId(row)));
  const seen =
    changing.length > MAX_IMMEDIATE_ROWS
      ? new Set(folderPanels().flatMap((panel) => rowsInView(panel, AHEAD)))
      : undefined;
  for (const row of changing) {
    if (seen?.has(row) === false) late.set(row, isMarked);
    else row.classList.toggle(name, isMarked(rowId(row)));
  }
}

/** Updates the classes of rows that have come into view. */
export function markLateRows(rows: readonly HTMLElement[]): void {
  for (const [name, late] of waiting) {
    for (const row of rows) {
      const isMarked = late.get(row);
      if (!isMarked) continue;
      late.delete(row);
      row.classList.toggle(name, isMarked(rowId(row)));
    }
  }
}
