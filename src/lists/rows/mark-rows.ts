/**
 * Gives many rows a mark, such as that of the chosen ones. Those in view get it at once, the others some with each frame: each mark
 * costs a look at its row's styles, and a thousand of them stop the page.
 */
import { folderPanels, rowId } from "../panels/panels.ts";
import { rowsInView } from "../panels/rows-in-view.ts";

/** So many rows take no time worth saving. */
const FEW = 60;
const SLICE = 120;
/** Rows beside the visible ones. */
const AHEAD = 3;

/** Whether an item's rows get a mark. */
type Verdict = (id: number) => boolean;

/** Rows that are still to be looked at, by the mark's name. */
const waiting = new Map<string, Map<HTMLElement, Verdict>>();
let isScheduled = false;

/** Sets a class of rows to what holds for their items: also what holds only by the time that a row gets its turn. */
export function markRows(rows: Iterable<HTMLElement>, name: string, isMarked: Verdict): void {
  const late = waiting.get(name) ?? new Map<HTMLElement, Verdict>();
  waiting.set(name, late);
  const changing = [...rows].filter((row) => late.delete(row) || row.classList.contains(name) !== isMarked(rowId(row)));
  const seen = changing.length > FEW ? new Set(folderPanels().flatMap((panel) => rowsInView(panel, AHEAD))) : undefined;
  for (const row of changing) {
    if (seen?.has(row) === false) late.set(row, isMarked);
    else row.classList.toggle(name, isMarked(rowId(row)));
  }
  schedule();
}

function schedule(): void {
  if (isScheduled || ![...waiting.values()].some((late) => late.size)) return;
  isScheduled = true;
  requestAnimationFrame(() => {
    isScheduled = false;
    let left = SLICE;
    for (const [name, late] of waiting) {
      for (const [row, isMarked] of late) {
        if (left-- <= 0) break;
        late.delete(row);
        row.classList.toggle(name, isMarked(rowId(row)));
      }
    }
    schedule();
  });
}
