/** The rows of the navigator's lists, with the colors of their folders and the actions for clicks */
import { buildPathButton } from "../../core/ui/index.ts";
import type { FolderMapEntry } from "./folder-map.ts";

/** The action of a control, in `data-folder-nav-action` */
export type NavigatorAction =
  | "open-folder"
  | "choose-folder"
  | "input-folder"
  | "recommended-folder"
  | "suggest-name"
  | "virtual-segment"
  | "remove-virtual"
  | "clear-input";

/** How many rows are created immediately. The others follow in the background. */
const FIRST_ROWS = 40;
const ROWS_PER_STEP = 80;

export interface FolderRowOptions {
  /** By default, the folder's name */
  label?: string;
  meta?: string;
  selected?: boolean;
  className?: string;
}

/** Creates the row of a folder: a menu entry, or an option of the field's list. */
export function makeFolderRow(
  { id, name }: FolderMapEntry,
  action: NavigatorAction,
  role: "menuitem" | "option",
  { className, label = name, meta, selected = false }: FolderRowOptions = {},
): HTMLButtonElement {
  const row = buildPathButton({ className, label, meta, selected });
  row.tabIndex = -1;
  row.dataset["folderNavAction"] = action;
  row.dataset["folderId"] = String(id);
  if (role === "menuitem") {
    row.role = role;
    row.ariaSelected = null;
    if (selected) row.ariaCurrent = "true";
  }
  return row;
}

/**
 * Fills a list that may have thousands of rows: first the visible ones, then the rest in small steps until the signal
 * is aborted. They are inserted before a marker, which stays at the end.
 */
export function fillWithRows<Item>(
  mark: ChildNode,
  items: readonly Item[],
  makeRow: (item: Item) => HTMLElement,
  signal: AbortSignal,
): void {
  const add = (from: number, count: number) => {
    if (signal.aborted) return;
    mark.before(...items.slice(from, from + count).map(makeRow));
    const next = from + count;
    if (next < items.length) setTimeout(() => add(next, ROWS_PER_STEP));
  };
  add(0, FIRST_ROWS);
}
