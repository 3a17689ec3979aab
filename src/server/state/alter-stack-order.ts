/**
 * `alterStackOrder` for pages without lists: only changes the tree of the open account. The lists replace it with a
 * function that also moves the rows.
 */
import { moveItem, removeItem } from "../../../shared/bookmarks/index.ts";
import { AppState } from "./app-state.ts";
import type { AlterStackOrder } from "./stack-menu-types.ts";

export const alterStackOrder: AlterStackOrder = async (oldPlace, record, target) => {
  const { stack = {} } = AppState.bookmarks;
  if (record) return moveItem(stack, oldPlace, record, target);
  removeItem(stack, oldPlace);
  return undefined;
};
