/** Brings a row into view where its list or its panel scrolls. */
import { panelStrip } from "./panels.ts";

/** In pixels: how much of its neighbours shows beside it. */
const MARGIN = 20;

/** Scrolls a row into view, with some of its neighbours. */
export function scrollRowIntoView(row: HTMLElement): void {
  const scroller = panelStrip().verticalScrollElementFor(row);
  if (!scroller) return;
  const view = scroller.getBoundingClientRect();
  const { bottom, top } = row.getBoundingClientRect();
  if (top - MARGIN < view.top) scroller.scrollTop += top - MARGIN - view.top;
  else if (bottom + MARGIN > view.bottom) scroller.scrollTop += bottom + MARGIN - view.bottom;
}
