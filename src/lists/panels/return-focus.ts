/** Returns the focus to the lists after a click outside them. */
import { panelStrip } from "./panels.ts";

/** Focuses a row without scrolling. */
export function returnFocus(row: HTMLElement | null | undefined): void {
  // On a phone, focusing a row would scroll the strip away from the current list, and the focus isn't needed.
  if (!panelStrip().gridMode) row?.focus({ preventScroll: true });
}
