/** Brings a panel into view, unless somebody has moved the row themselves since it was asked for. */

import type { StripRequest } from "../strip/index.ts";
import { panelStrip } from "./panels.ts";

/** Scrolls the strip to a panel, and keeps in view the one that has the focus. */
export function revealPanel(panel: HTMLElement | undefined, request: StripRequest = panelStrip().requestToken()): void {
  const strip = panelStrip();
  if (!panel || !strip.isRequestCurrent(request)) return;
  const isLast = strip.panels.at(-1) === panel;
  const reference = document.activeElement?.closest<HTMLElement>(".menuList") ?? panel;
  void strip.reveal(panel, { align: isLast ? "end" : "center", reference });
}

/** Brings back the panel of a row where somebody goes on by keys, after they have scrolled it out of the window. */
export function revealPanelOf(row: HTMLElement): void {
  const panel = row.closest<HTMLElement>(".menuList")!;
  const { left, right } = panel.getBoundingClientRect();
  // One that has just been opened is on its way.
  if (!panelStrip().motion.revealMotion && (right <= 0 || left >= window.innerWidth)) revealPanel(panel);
}
