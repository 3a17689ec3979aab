/**
 * Adds the operations of the lists to `BookmarksState`, for code that can't import the lists: the sync engine, adding
 * items, and other screens.
 */
import { removeItem } from "../../shared/bookmarks/index.ts";
import { account, type StackMenuOperations } from "../server/state/index.ts";
import { reduceList } from "./keyboard/type-ahead.ts";
import { cancelReveal, closeCurrentList, openStack } from "./opening/reveal.ts";
import { focusFirstItem } from "./panels/folder-panel.ts";
import { syncPublicRootClosedState } from "./panels/open-path.ts";
import { refreshPanelsOf } from "./panels/panel-kinds.ts";
import { alignLists } from "./rows/align-lists.ts";
import { enterRowEditMode } from "./rows/edit-mode.ts";
import { addItem, reloadListRows } from "./rows/folder-rows.ts";
import { processIcon } from "./rows/item-icon.ts";
import { addPlaceholderRow } from "./rows/placeholder-row.ts";
import { markChanged, updateListIcon, updateLists, updateListTitle } from "./rows/row.ts";
import { removeFromSelection } from "./selection/selection.ts";
import { applyFollowedPage } from "./site-data/site-data-of-link.ts";

/** Removes an item, with everything below it, from the tree and the selection. The caller removes rows and panels. */
export function deepRemoveStack(parentId: number, stackId: number): void {
  removeFromSelection(removeItem(account.stack, { parent_id: parentId, stack_id: stackId }));
}

export const stackMenu: StackMenuOperations = {
  addItem,
  alignLists,
  applyProxySyncResult: applyFollowedPage,
  deepRemoveStack,
  addPlaceholderRow,
  markChanged,
  reloadListRows,
  updateListIcon,
  updateLists,
  updateListTitle,
};

export function installStackMenu(): void {
  Object.assign(account, {
    stackMenu,
    closeCurrentList,
    enterRowEditMode,
    focusFirstItem,
    processIcon,
    syncPublicRootClosedState,
    async refreshStackIcon(record) {
      updateLists(record);
      await refreshPanelsOf(record, "icon");
    },
  } satisfies Partial<typeof account>);
  Object.assign(account.proc.search, { cancelReveal, openStack, reduceList });
  account.setUnloading(cancelReveal);
}
