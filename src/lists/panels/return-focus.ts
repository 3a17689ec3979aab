/** Gives the lists back to the keyboard, once people have pressed something beside them. */
import { panelStrip } from "./panels.ts";

/** Gives a row the focus, and moves nothing. */
export function returnFocus(row: HTMLElement | null | undefined): void {
  // On a telephone, the lists would go where the focus is, away from the one that people read. Their fingers need none.
  if (!panelStrip().gridMode) row?.focus({ preventScroll: true });
}
