/** Typing over a list shows only the items that begin with it: "büch" leads to the books in a thousand rows. */
import { q } from "../../core/q/index.ts";
import { account } from "../../server/state/index.ts";
import { listOf, rowsIn } from "../panels/panels.ts";
import { revealPanelOf } from "../panels/reveal-panel.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { filterRows } from "../rows/folder-rows.ts";
import { filterOf } from "../rows/list-filter.ts";

/** One letter of any language, with what stands above or below it. */
const LETTER = /^\p{L}\p{M}*$/u;
/** They go on through what fits. */
const STAYING: ReadonlySet<string> = new Set(["ArrowUp", "ArrowDown"]);

/**
 * Shows of an open list only what begins with a text, by default of the list with the focus; with "" all of it. The first item
 * that fits gets the focus, unless that is to stay on its item.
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
  // The list itself has it while nothing fits, and leads nowhere.
  if (!keepFocus || document.activeElement === list) {
    const [first] = rowsIn(panel);
    // Letters lead there as arrows do: people see what Enter would open.
    if (first) q(first).smartFocus({ keyboard: true, preventScroll: true });
    else list.focus({ preventScroll: true });
  }
  // A dialog may have taken the focus from its row meanwhile, or the folder that was opened.
  const find = (row: string) => panel.querySelector<HTMLElement>(row);
  const row = find(".menuItem.focus") ?? find(".menuItem:is(.last-focus, .selected)");
  // What is typed shows above the first item.
  const shown = find(".listSearch:not(.hidden)") ?? row;
  if (shown) scrollRowIntoView(shown);
  if (shown && text) revealPanelOf(shown);
}

/** Takes a key that changes what was typed over a list. Any other one ends the filter, and is free for its own purpose. */
export function takeTypedKey(event: KeyboardEvent, panel: HTMLElement): boolean {
  const { altKey, ctrlKey, key, metaKey } = event;
  if (account.disableSearch) return false;
  const text = filterOf(panel);
  // Some letters need it, and it counts as two other keys.
  const isCommand = (altKey || ctrlKey || metaKey) && !event.getModifierState("AltGraph");
  let next: string | undefined;
  if (!isCommand && (LETTER.test(key) || (key === " " && text))) next = text + key.toLowerCase();
  else if (!isCommand && text && key === "Backspace") next = [...text].slice(0, -1).join("");
  else if (!isCommand && text && key === "Escape") next = "";
  if (next !== undefined) {
    event.preventDefault();
    // Whoever has found something sees it among the others again.
    reduceList(next, panel, !next);
    return true;
  }
  if (text && !STAYING.has(key)) setTimeout(() => reduceList("", panel, true), 1);
  return false;
}

/** The overlay goes, also by Escape: the next letters are a new wish, and all folders are there for it. */
export function endTyping(): void {
  const panels = document.querySelectorAll<HTMLElement>("#menuStack .menuList.filtered");
  for (const panel of panels) reduceList("", panel, true);
}
