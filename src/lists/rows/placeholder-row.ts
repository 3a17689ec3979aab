/** Shows that an item is being added: its name and a loading animation take the place of its future row. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, type PlaceholderRow } from "../../server/state/index.ts";
import { newItemSlot, panelId, panelOfFolder, rowHeight, rowIn, rowsIn } from "../panels/panels.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { addItem, filterRows } from "./folder-rows.ts";

/**
 * The elements in place of rows, and their folders. Without a network, they may exist for longer than their lists are
 * open.
 */
const waiting = new Map<HTMLElement, string>();

function folderKey(folderId: number): string {
  return `${account.hash}/${folderId}`;
}

/** Shows, in a panel that has just opened, the items that are being added to its folder. */
export function showPlaceholderRows(panel: HTMLElement): void {
  const key = folderKey(panelId(panel));
  for (const [loader, place] of waiting) if (place === key) newItemSlot(panel)?.before(loader);
}

/**
 * Shows a placeholder for an item that is being added to a folder, by default at the end. Shows nothing if the folder
 * isn't open.
 */
export function addPlaceholderRow(parentId: number, orderId?: number, name = ""): PlaceholderRow {
  const loader = makeLoader(name);
  waiting.set(loader, folderKey(parentId));
  const panel = panelOfFolder(parentId);
  const behind = panel?.nextElementSibling;
  if (panel) {
    filterRows(panel, "");
    const next = orderId ? rowsIn(panel)[orderId - 1] : undefined;
    (next ?? newItemSlot(panel))?.before(loader);
    showRow(loader, rowHeight());
  }
  const takeLoader = () => {
    waiting.delete(loader);
    loader.remove();
  };

  let row: HTMLElement | undefined;
  return {
    insert(record: StackRecord) {
      const open = panelOfFolder(parentId);
      if (!open) return;
      row = rowIn(open, record.stack_id);
      // The list has built the row in the meantime.
      if (row) takeLoader();
      else row = addItem(record, open);
      row.hidden = loader.isConnected;
    },
    reveal() {
      takeLoader();
      if (!row?.isConnected) return;
      row.hidden = false;
      // Something else may have been opened from this list in the meantime.
      if (panel?.nextElementSibling === behind) showRow(row);
    },
    remove() {
      takeLoader();
      if (row) row.hidden = false;
    },
  };
}

/**
 * Scrolls the field for new items into view if the user is still typing there, otherwise the new row, unless it is
 * further away than `longest`: the user may be pressing a row elsewhere, which has to stay under the pointer.
 */
function showRow(row: HTMLElement, longest?: number): void {
  const field = newItemSlot(row.closest(".menuList")!);
  if (field?.contains(document.activeElement)) scrollRowIntoView(field);
  else scrollRowIntoView(row, longest);
}

function makeLoader(name: string): HTMLElement {
  const loader = document.createElement("div");
  loader.className = "expectedItem";
  loader.role = "status";
  loader.ariaLabel = `${lang("[[Saving … =lstsav]]")} ${name}`.trim();
  const circle = document.createElement("span");
  circle.className = "loader";
  const title = document.createElement("span");
  title.className = "menuItemTitle";
  title.translate = false;
  title.textContent = name;
  loader.append(circle, title);
  return loader;
}
