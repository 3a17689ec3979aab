/** Gives the lists back to the keyboard, once people have pressed something beside them. */
import { panelStrip } from "./panels.ts";

/** Gives a row the focus, and moves nothing. */
export function returnFocus(row: HTMLElement | null | undefined): void {
  // A row that snaps would go to the focus, away from the list that people read there. Their fingers need none.
  if (!panelStrip().gridMode) row?.focus({ preventScroll: true });
}
