/**
 * The filter of a list: typed text that shows only the items beginning with it. `folder-rows.ts` builds the list
 * accordingly.
 */
import "./list-filter.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { titleOf } from "./row.ts";

/** Panel → the text that was typed there, in lower case */
const filters = new WeakMap<Element, string>();

export function filterOf(panel: Element): string {
  return filters.get(panel) ?? "";
}

/**
 * Stores the text that was typed over a list, and shows it in place of the folder's name. The caller updates the rows.
 */
export function showFilter(panel: HTMLElement, text: string): void {
  filters.set(panel, text);
  panel.classList.toggle("filtered", text !== "");
  let box = panel.querySelector<HTMLElement>(":scope > .listSearch");
  if (!box) {
    box = document.createElement("div");
    box.role = "status";
    const label = document.createElement("span");
    label.className = "listSearchText";
    label.translate = false;
    const note = document.createElement("span");
    note.className = "listSearchNote";
    box.append(label, note);
    panel.append(box);
  }
  box.className = text ? "listSearch" : "listSearch hidden";
  box.firstElementChild!.textContent = text;
}

/** Tells screen readers whether any item matches the filter. The border of the text shows it. */
export function showHasMatches(panel: HTMLElement, hasMatches: boolean): void {
  const note = panel.querySelector(":scope > .listSearch > .listSearchNote")!;
  note.textContent = hasMatches ? "" : lang("[[Nothing found =lstsr2]]");
}

/** Titles of web pages often contain typographic apostrophes, which most keyboards lack. */
const simplify = (text: string) => text.toLowerCase().replaceAll("’", "'");

/** The items of a list that match its filter */
export function matchingItems(panel: Element, items: readonly StackRecord[]): readonly StackRecord[] {
  const text = simplify(filterOf(panel));
  return text ? items.filter((record) => simplify(titleOf(record)).startsWith(text)) : items;
}
