/** Brings a row into view where its list or its panel scrolls. */
import { isKeyboardFocusVisible } from "../../core/focus/index.ts";
import { setStyle } from "../strip/index.ts";
import { listOf, panelStrip, rowHeight } from "./panels.ts";

/** In pixels: how much of its neighbours shows beside it. */
const MARGIN = 20;

/** Scrolls a row into view, with some of its neighbours, unless it lies further away than `longest`, in pixels. */
export function scrollRowIntoView(row: HTMLElement, longest = Number.POSITIVE_INFINITY): void {
  const strip = panelStrip();
  const scroller = strip.verticalScrollElementFor(row);
  if (!scroller) return;
  // Whoever goes by keys can't look for what is cut off or covered.
  const isByKeys = isKeyboardFocusVisible();
  const start = isByKeys && isFirst(row) ? row.closest(".menuList")! : row;
  // Under the player's bar nobody sees it either.
  const low = Number.parseFloat(getComputedStyle(strip).getPropertyValue("--low")) || 0;
  const covered = Math.max(low, isByKeys ? makeRoomForMenu() : 0);
  strip.places.scroll(row, () => {
    const view = scroller.getBoundingClientRect();
    const above = start.getBoundingClientRect().top - MARGIN - view.top;
    const below = row.getBoundingClientRect().bottom + MARGIN + covered - view.bottom;
    const distance = above < 0 ? above : Math.max(0, below);
    return Math.abs(distance) <= longest ? distance : 0;
  });
}

function isFirst(row: HTMLElement): boolean {
  return listOf(row.closest(".menuList")!).querySelector(":scope > :is(.menuItem:not([hidden]), .new)") === row;
}

/**
 * Lets the end of the lists come out from behind the menu for chosen items. Answers how high that reaches. The room stays until
 * the next key, so that nothing moves when the menu closes.
 */
function makeRoomForMenu(): number {
  const menu = document.querySelector<HTMLElement>("#multiSelectWidget.open");
  let room = menu ? window.innerHeight - menu.offsetTop : 0;
  // While they look for a place, a gap opens above the row.
  if (room && document.body.matches(".placingSelection")) room += rowHeight();
  setStyle(panelStrip(), "--menu-room", room ? `${room}px` : "");
  return room;
}
