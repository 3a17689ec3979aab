/** Brings a row into view where its list or its panel scrolls. */
import { panelStrip } from "./panels.ts";

/** In pixels: how much of its neighbours shows beside it. */
const MARGIN = 20;

/** Scrolls a row into view, with some of its neighbours, unless it lies further away than `longest`, in pixels. */
export function scrollRowIntoView(row: HTMLElement, longest = Number.POSITIVE_INFINITY): void {
  const strip = panelStrip();
  const scroller = strip.verticalScrollElementFor(row);
  if (!scroller) return;
  strip.places.scroll(row, () => {
    const view = scroller.getBoundingClientRect();
    const { bottom, top } = row.getBoundingClientRect();
    const above = top - MARGIN - view.top;
    const distance = above < 0 ? above : Math.max(0, bottom + MARGIN - view.bottom);
    return Math.abs(distance) <= longest ? distance : 0;
  });
}
