/** What people type over a list to see only the items that begin with it. `folder-rows.ts` builds the list from those that fit. */
import "./list-filter.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { titleOf } from "./row.ts";

/** Panel → what was typed there, in small letters. */
const filters = new WeakMap<Element, string>();

export function filterOf(panel: Element): string {
  return filters.get(panel) ?? "";
}

/** Notes what was typed over a list, and shows it in place of the folder's name. The rows are the caller's. */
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
    box.append(label);
    panel.append(box);
  }
  box.className = text ? "listSearch" : "listSearch hidden";
  box.firstElementChild!.textContent = text;
}

/** Of a list's items, those that fit what was typed. */
export function fittingItems(panel: Element, items: readonly StackRecord[]): readonly StackRecord[] {
  const text = filterOf(panel);
  return text ? items.filter((record) => titleOf(record).toLowerCase().startsWith(text)) : items;
}
