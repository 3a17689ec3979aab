/** Scrolls a panel into view, unless the user has scrolled the strip in the meantime. */

import type { StripRequest } from "../strip/index.ts";
import { panelStrip } from "./panels.ts";

/** Scrolls the strip to a panel, and keeps the panel with the focus in view. */
export function revealPanel(panel: HTMLElement | undefined, request: StripRequest = panelStrip().requestToken()): void {
  const strip = panelStrip();
  if (!panel || !strip.isRequestCurrent(request)) return;
  const isLast = strip.panels.at(-1) === panel;
  const reference = document.activeElement?.closest<HTMLElement>(".menuList") ?? panel;
  void strip.reveal(panel, { align: isLast ? "end" : "center", reference });
}

/** Scrolls the panel of a row back into view when the user continues by keyboard. */
export function revealPanelOf(row: HTMLElement): void {
  const panel = row.closest<HTMLElement>(".menuList")!;
  const { left, right } = panel.getBoundingClientRect();
  // A panel that has just been opened is already being scrolled into view.
  if (!panelStrip().motion.revealMotion && (right <= 0 || left >= window.innerWidth)) revealPanel(panel);
}
