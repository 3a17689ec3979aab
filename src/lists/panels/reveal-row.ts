/** Scrolls a row into view. */
import { isKeyboardFocusVisible } from "../../core/focus/index.ts";
import { setStyle } from "../strip/index.ts";
import { listOf, panelStrip, rowHeight, rowId, rowsIn } from "./panels.ts";
import { rowsInView } from "./rows-in-view.ts";

/** In pixels: how much of the neighboring rows should show. */
const MARGIN = 20;

/** Scrolls a row and part of its neighbors into view, unless it is further away than `longest`, in pixels. */
export function scrollRowIntoView(row: HTMLElement, longest = Number.POSITIVE_INFINITY): void {
  const strip = panelStrip();
  const scroller = strip.verticalScrollElementFor(row);
  if (!scroller) return;
  // With the keyboard, rows can't be found while they are cut off or covered. Neither can text that is being typed.
  const isByKeys = isKeyboardFocusVisible() || row.matches(".new:focus");
  const start = isByKeys && isFirst(row) ? row.closest(".menuList")! : row;
  // The player's bar covers this much at the bottom.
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

/**
 * Remembers the visible part of a list from which items are about to be removed. Call the returned function afterwards:
 * it puts the next remaining row where the first visible one was. Otherwise the list would move up by as many rows as
 * were removed above the window.
 */
export function keepViewInPlace(panel: HTMLElement, leaving: ReadonlySet<number>): () => void {
  const first = rowsInView(panel, 0).find((row) => row.matches(".menuItem"));
  if (!first) return () => {};
  const { top } = first.getBoundingClientRect();
  const rows = rowsIn(panel);
  const next = rows.slice(rows.indexOf(first)).find((row) => !leaving.has(rowId(row)));
  return () => {
    if (next?.isConnected) panelStrip().places.scroll(next, () => Math.min(0, next.getBoundingClientRect().top - top));
  };
}

function isFirst(row: HTMLElement): boolean {
  return listOf(row.closest(".menuList")!).querySelector(":scope > :is(.menuItem:not([hidden]), .new)") === row;
}

/**
 * Makes room at the end of the lists, so that the menu for selected items doesn't cover them. Returns the height that
 * the menu covers. The room stays until the next key press, so that nothing moves when the menu closes.
 */
function makeRoomForMenu(): number {
  const menu = document.querySelector<HTMLElement>("#multiSelectWidget.open");
  let room = menu ? window.innerHeight - menu.offsetTop : 0;
  // While the user chooses a place for the selected items, a gap opens above the row.
  if (room && document.body.matches(".placingSelection")) room += rowHeight();
  setStyle(panelStrip(), "--menu-room", room ? `${room}px` : "");
  return room;
}
