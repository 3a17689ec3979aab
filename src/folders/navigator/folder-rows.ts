/** The rows of the navigator's lists. A folder has its colour there, and says what a press on it does. */
import { buildPathButton } from "../../core/ui/index.ts";
import type { FolderMapEntry } from "./folder-map.ts";

/** What a control of the navigator does, in `data-folder-nav-action`. */
export type NavigatorAction =
  | "open-folder"
  | "choose-folder"
  | "input-folder"
  | "recommended-folder"
  | "suggest-name"
  | "virtual-segment"
  | "remove-virtual"
  | "clear-input";

/** So many rows stand there at once; the others follow while nobody waits for them. */
const FIRST_ROWS = 40;
const ROWS_A_TURN = 80;

export interface FolderRowOptions {
  /** The folder's name unless given. */
  label?: string;
  meta?: string;
  selected?: boolean;
  className?: string;
}

/** Makes the row of a folder: an entry of a menu, or an option of the field's list. */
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
 * Fills a list that may have thousands of rows: as many as can be seen now, the rest in turns until the signal ends. They go in
 * before a mark that stays at the end.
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
    if (next < items.length) setTimeout(() => add(next, ROWS_A_TURN));
  };
  add(0, FIRST_ROWS);
}
