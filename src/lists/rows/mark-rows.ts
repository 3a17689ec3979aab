/**
 * Gives many rows a mark, such as that of the chosen ones. Those in view get it at once, the others when somebody scrolls to them:
 * each mark costs a look at its row's styles, and a thousand of them stop the page.
 */
import { folderPanels, rowId } from "../panels/panels.ts";
import { rowsInView } from "../panels/rows-in-view.ts";

/** So many rows take no time worth saving. */
const FEW = 60;
/** Rows beside the visible ones. */
const AHEAD = 10;

/** Whether an item's rows get a mark. */
type Verdict = (id: number) => boolean;

/** Rows that are still to be looked at, by the mark's name. */
const waiting = new Map<string, WeakMap<HTMLElement, Verdict>>();

/** Sets a class of rows to what holds for their items: also what holds only by the time that somebody sees a row. */
export function markRows(rows: Iterable<HTMLElement>, name: string, isMarked: Verdict): void {
  const late = waiting.get(name) ?? new WeakMap<HTMLElement, Verdict>();
  waiting.set(name, late);
  const changing = [...rows].filter((row) => late.delete(row) || row.classList.contains(name) !== isMarked(rowId(row)));
  const seen = changing.length > FEW ? new Set(folderPanels().flatMap((panel) => rowsInView(panel, AHEAD))) : undefined;
  for (const row of changing) {
    if (seen?.has(row) === false) late.set(row, isMarked);
    else row.classList.toggle(name, isMarked(rowId(row)));
  }
}

/** Gives rows that have come into view the marks that they should have by now. */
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
