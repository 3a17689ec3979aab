/** Brings a row into view where its list or its panel scrolls. */
import { isKeyboardFocusVisible } from "../../core/focus/index.ts";
import { listOf, panelStrip } from "./panels.ts";

/** In pixels: how much of its neighbours shows beside it. */
const MARGIN = 20;

/** Scrolls a row into view, with some of its neighbours, unless it lies further away than `longest`, in pixels. */
export function scrollRowIntoView(row: HTMLElement, longest = Number.POSITIVE_INFINITY): void {
  const strip = panelStrip();
  const scroller = strip.verticalScrollElementFor(row);
  if (!scroller) return;
  // Whoever goes by keys can't look for a title that is cut off.
  const start = isKeyboardFocusVisible() && isFirst(row) ? row.closest(".menuList")! : row;
  strip.places.scroll(row, () => {
    const view = scroller.getBoundingClientRect();
    const above = start.getBoundingClientRect().top - MARGIN - view.top;
    const below = row.getBoundingClientRect().bottom + MARGIN - view.bottom;
    const distance = above < 0 ? above : Math.max(0, below);
    return Math.abs(distance) <= longest ? distance : 0;
  });
}

function isFirst(row: HTMLElement): boolean {
  return listOf(row.closest(".menuList")!).querySelector(":scope > :is(.menuItem:not([hidden]), .new)") === row;
}
