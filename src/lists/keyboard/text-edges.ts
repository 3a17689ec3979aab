/**
 * Lets the arrow keys leave a text field: immediately if it is empty, otherwise with the third press in a row at its
 * beginning or end.
 */
import type { TextField } from "../../core/focus/index.ts";

/** This many consecutive presses at an edge leave the field. */
const PRESSES = 3;

/** The number of these presses so far */
let atStart = 0;
let atEnd = 0;

/** Counts presses at the edge of a text field. Returns whether the key leaves the field. */
export function leavesText(key: string, { selectionStart: caret, value }: TextField): boolean {
  const isVertical = key === "ArrowUp" || key === "ArrowDown";
  atStart = isVertical && caret === 0 ? atStart + 1 : 0;
  atEnd = isVertical && caret === value.length ? atEnd + 1 : 0;
  return isVertical && (!value || atStart >= PRESSES || atEnd >= PRESSES);
}
