/**
 * `alterStackOrder` for pages without lists: changes the open account's tree alone. The lists put an operation of their
 * own in its place, which also moves the rows.
 */
import type { AlterStackOrder } from "../lists/stack-menu-types.ts";
import { AppState } from "../server/app-state.ts";
import { moveItem, removeItem } from "./placement.ts";

export const alterStackOrder: AlterStackOrder = async (oldPlace, record, target) => {
  const { stack = {} } = AppState.bookmarks;
  if (record) return moveItem(stack, oldPlace, record, target);
  removeItem(stack, oldPlace);
  return undefined;
};
