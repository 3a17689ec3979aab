/** Puts on `BookmarksState` what others call there: the sync engine, adding, and screens that don't know the lists. */
import "./row-events.ts";
import { removeItem } from "../../shared/bookmarks/index.ts";
import type { StackMenuOperations } from "../server/state/stack-menu-types.ts";
import { account } from "./account.ts";
import { expectItem } from "./expected-row.ts";
import { focusFirstItem } from "./folder-panel.ts";
import { addItem, reloadListRows } from "./folder-rows.ts";
import { processIcon } from "./item-icon.ts";
import { neighbours } from "./neighbours.ts";
import { syncPublicRootClosedState } from "./public-root.ts";
import { cancelReveal, closeCurrentList, openStack } from "./reveal.ts";
import { updateListIcon, updateLists, updateListTitle } from "./row.ts";
import { forgetChosen } from "./selection.ts";

/** Takes an item, and everything below a folder, out of the tree and out of the choice. Rows and panels are the caller's. */
export function deepRemoveStack(parentId: number, stackId: number): void {
  forgetChosen(removeItem(account.stack, { parent_id: parentId, stack_id: stackId }));
}

export const stackMenu: StackMenuOperations = {
  addItem,
  deepRemoveStack,
  expectItem,
  reloadListRows,
  updateListIcon,
  updateLists,
  updateListTitle,
};

Object.assign(account, {
  stackMenu,
  closeCurrentList,
  focusFirstItem,
  processIcon,
  syncPublicRootClosedState,
  async refreshStackIcon(record) {
    updateLists(record);
    const { details } = neighbours;
    if (details?.objMenuStack?.stack_id === record.stack_id) await details.reloadIcon(record);
  },
} satisfies Partial<typeof account>);
Object.assign(account.proc.search, { cancelReveal, openStack });
account.setUnloading(cancelReveal);
