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

/** Brings back the panel of a row where somebody goes on by keys, and less than half of it is left in the window. */
export function revealPanelOf(row: HTMLElement): void {
  const panel = row.closest<HTMLElement>(".menuList")!;
  const { left, right, width } = panel.getBoundingClientRect();
  const shown = Math.min(right, window.innerWidth) - Math.max(left, 0);
  // One that has just been opened is on its way.
  if (!panelStrip().motion.revealMotion && shown < width / 2) revealPanel(panel);
}
