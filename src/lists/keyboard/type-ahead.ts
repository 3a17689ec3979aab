/** Typing over a list shows only the items that begin with the text. */
import { q } from "../../core/q/index.ts";
import { account } from "../../server/state/index.ts";
import { folderPanels, listOf, panelStrip, rowsIn } from "../panels/panels.ts";
import { revealPanelOf } from "../panels/reveal-panel.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { filterRows } from "../rows/folder-rows.ts";
import { filterOf } from "../rows/list-filter.ts";

/** A single letter of any language, with its accents */
const LETTER = /^\p{L}\p{M}*$/u;
/**
 * Other characters of titles, such as "What's new", once a letter is typed. Otherwise "'" and "/" would open a search
 * field of Firefox, which receives all further letters. Digits open rows.
 */
const MARK = /^[\p{P}\p{S} ]$/u;
/** These keys move through the filtered rows. */
const STAYING: ReadonlySet<string> = new Set(["ArrowUp", "ArrowDown"]);

/**
 * Filters an open list, by default the one with the focus, to the items that begin with a text. An empty text removes
 * the filter. Focuses the first match, unless the focus is to stay on its item.
 */
export function reduceList(
  text: string,
  panel: HTMLElement | null | undefined = document
    .querySelector<HTMLElement>("#menuStack .menuItem.focus")
    ?.closest(".menuList"),
  keepFocus = false,
): void {
  if (!panel || filterOf(panel) === text) return;
  filterRows(panel, text);
  const list = listOf(panel);
  // The list has the focus while no row matches.
  if (!keepFocus || document.activeElement === list) {
    const [first] = rowsIn(panel);
    // Focus the row as if by keyboard, to show what Enter would open.
    if (first) q(first).smartFocus({ keyboard: true, preventScroll: true });
    else list.focus({ preventScroll: true });
  }
  // If a dialog or a newly opened folder has the focus now, use the row that had it before.
  const find = (row: string) => panel.querySelector<HTMLElement>(row);
  const used = find(".captureFocus.focus") ?? find(".menuItem.last-focus") ?? find(".menuItem.selected");
  // The typed text is shown above the first item.
  const shown = find(".listSearch:not(.hidden)") ?? used;
  if (shown) scrollRowIntoView(shown);
  if (shown && text) revealPanelOf(shown);
}

/** Handles a key that changes the filter of a list. Any other key ends the filter, and can be used by other code. */
export function handleTypedKey(event: KeyboardEvent, panel: HTMLElement): boolean {
  const { altKey, ctrlKey, key, metaKey } = event;
  if (account.disableSearch) return false;
  const text = filterOf(panel);
  // Some letters are typed with AltGraph, which browsers report as Ctrl and Alt.
  const isCommand = (altKey || ctrlKey || metaKey) && !event.getModifierState("AltGraph");
  let next: string | undefined;
  if (!isCommand && (LETTER.test(key) || (text && MARK.test(key)))) next = text + key.toLowerCase();
  else if (!isCommand && text && key === "Backspace") next = [...text].slice(0, -1).join("");
  else if (!isCommand && text && key === "Escape") next = "";
  if (next !== undefined) {
    event.preventDefault();
    // When the filter ends, the row that was found stays in view.
    reduceList(next, panel, !next);
    return true;
  }
  if (text && !STAYING.has(key)) setTimeout(() => reduceList("", panel, true), 1);
  return false;
}

/** Call this when the desktop application's overlay is hidden: the next letters start a new search in all items. */
export function endTypeAhead(): void {
  const panels = document.querySelectorAll<HTMLElement>("#menuStack .menuList.filtered");
  for (const panel of panels) reduceList("", panel, true);
}

/**
 * Ends typing in all other panels, for example when the user clicks in this one: they show all of their items again,
 * and their open row keeps its position.
 */
export function endTypeAheadExcept(panel: Element): void {
  const { places } = panelStrip();
  for (const other of folderPanels()) {
    if (other === panel || !filterOf(other)) continue;
    const openRow = () => other.querySelector<HTMLElement>(".menuItem.selected");
    const before = openRow()?.getBoundingClientRect().top;
    filterRows(other, "");
    const row = openRow();
    // If all lists scroll together, scrolling would also move the one that was clicked.
    if (!row || !places.isOn) continue;
    if (before === undefined) scrollRowIntoView(row);
    else places.scroll(row, () => row.getBoundingClientRect().top - before);
  }
}
