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

/** Rows that are still to be marked, and whether they will be, by the mark's name. */
const waiting = new Map<string, Map<HTMLElement, boolean>>();
let isScheduled = false;

/** Sets a class of rows to what holds for their items. */
export function markRows(rows: Iterable<HTMLElement>, name: string, isMarked: (id: number) => boolean): void {
  const late = waiting.get(name) ?? new Map<HTMLElement, boolean>();
  waiting.set(name, late);
  const changing = [...rows]
    .map((row) => ({ row, isOn: isMarked(rowId(row)) }))
    .filter(({ isOn, row }) => late.delete(row) || row.classList.contains(name) !== isOn);
  const seen = changing.length > FEW ? new Set(folderPanels().flatMap((panel) => rowsInView(panel, AHEAD))) : undefined;
  for (const { isOn, row } of changing) {
    if (seen?.has(row) === false) late.set(row, isOn);
    else row.classList.toggle(name, isOn);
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
      for (const [row, isOn] of late) {
        if (!left--) break;
        late.delete(row);
        row.classList.toggle(name, isOn);
      }
      if (left < 0) break;
    }
    schedule();
  });
}
