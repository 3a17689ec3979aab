/** Shows in a list that an item is on its way: a loader stands where its row will be. */

import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import type { ExpectedRow } from "../../server/state/index.ts";
import { scrollRowIntoView } from "../opening/opening.ts";
import { newItemSlot, panelOfFolder, rowIn, rowsIn } from "../panels/panels.ts";
import { addItem, filterRows } from "./folder-rows.ts";

/** Expects an item in a folder, at its end unless a place is given. Where the folder isn't open there is nothing to see. */
export function expectItem(parentId: number, orderId?: number): ExpectedRow {
  const panel = panelOfFolder(parentId);
  const loader = document.createElement("div");
  loader.className = "expectedItem";
  loader.role = "status";
  loader.ariaLabel = lang("[[Saving … =lstsav]]");
  const circle = document.createElement("span");
  circle.className = "loader";
  loader.append(circle);
  if (panel) {
    filterRows(panel, "");
    const next = orderId ? rowsIn(panel)[orderId - 1] : undefined;
    (next ?? newItemSlot(panel))?.before(loader);
    scrollRowIntoView(loader);
  }

  let row: HTMLElement | undefined;
  return {
    insert(record: StackRecord) {
      if (!panel?.isConnected) return;
      // The list may have built it meanwhile.
      row = rowIn(panel, record.stack_id) ?? addItem(record, panel);
      row.hidden = loader.isConnected;
    },
    reveal() {
      loader.remove();
      if (!row?.isConnected) return;
      row.hidden = false;
      scrollRowIntoView(row);
    },
    remove() {
      loader.remove();
      if (row) row.hidden = false;
    },
  };
}
