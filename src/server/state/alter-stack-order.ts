/**
 * `alterStackOrder` for pages without lists: changes the open account's tree alone. The lists put an operation of their
 * own in its place, which also moves the rows.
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
