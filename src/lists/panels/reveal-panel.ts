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

/** Scrolls the panel of a row back into view if less than half of it is visible. Called when the keyboard is used. */
export function revealPanelOf(row: HTMLElement): void {
  const panel = row.closest<HTMLElement>(".menuList")!;
  const { left, right, width } = panel.getBoundingClientRect();
  const shown = Math.min(right, window.innerWidth) - Math.max(left, 0);
  // A panel that has just been opened is already moving into view.
  if (!panelStrip().motion.revealMotion && shown < width / 2) revealPanel(panel);
}
