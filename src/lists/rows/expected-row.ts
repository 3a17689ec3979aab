/** Shows in a list that an item is on its way: its name and a loader stand where its row will be. */

import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, type ExpectedRow } from "../../server/state/index.ts";
import { newItemSlot, panelId, panelOfFolder, rowHeight, rowIn, rowsIn } from "../panels/panels.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { addItem, filterRows } from "./folder-rows.ts";

/** What stands in the place of rows, and where. Without a network it may wait for longer than its list is open. */
const waiting = new Map<HTMLElement, string>();

function folderKey(folderId: number): string {
  return `${account.hash}/${folderId}`;
}

/** Shows in a panel that has just opened what is on its way to its folder. */
export function showExpectedRows(panel: HTMLElement): void {
  const key = folderKey(panelId(panel));
  for (const [loader, place] of waiting) if (place === key) newItemSlot(panel)?.before(loader);
}

/** Expects an item in a folder, at its end unless a place is given. Where the folder isn't open there is nothing to see. */
export function expectItem(parentId: number, orderId?: number, name = ""): ExpectedRow {
  const loader = makeLoader(name);
  waiting.set(loader, folderKey(parentId));
  const panel = panelOfFolder(parentId);
  const behind = panel?.nextElementSibling;
  if (panel) {
    filterRows(panel, "");
    const next = orderId ? rowsIn(panel)[orderId - 1] : undefined;
    (next ?? newItemSlot(panel))?.before(loader);
    // A field saves its words while somebody presses a row elsewhere: that one has to stay below the pointer.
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
      // The list has built it meanwhile.
      if (row) takeLoader();
      else row = addItem(record, open);
      row.hidden = loader.isConnected;
    },
    reveal() {
      takeLoader();
      if (!row?.isConnected) return;
      row.hidden = false;
      // Whoever has opened something else from this list meanwhile looks at that.
      if (panel?.nextElementSibling === behind) showRow(row);
    },
    remove() {
      takeLoader();
      if (row) row.hidden = false;
    },
  };
}

/** Brings a new row into view, or the field below it in which somebody goes on typing. */
function showRow(row: HTMLElement, longest?: number): void {
  const field = newItemSlot(row.closest(".menuList")!);
  scrollRowIntoView(field?.contains(document.activeElement) ? field : row, longest);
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
