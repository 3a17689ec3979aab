/** Lets the arrow keys out of a text field: at once when it is empty, otherwise for whoever insists at its beginning or end. */
import type { TextField } from "../../core/focus/index.ts";

/** So many presses in a row at one edge lead out of the field. */
const PRESSES = 3;

/** How many there have been. */
let atStart = 0;
let atEnd = 0;

/** Notes a key in a text field and answers whether it leads out of it. */
export function leavesText(key: string, { selectionStart: caret, value }: TextField): boolean {
  const isVertical = key === "ArrowUp" || key === "ArrowDown";
  atStart = isVertical && caret === 0 ? atStart + 1 : 0;
  atEnd = isVertical && caret === value.length ? atEnd + 1 : 0;
  return isVertical && (!value || atStart >= PRESSES || atEnd >= PRESSES);
}
