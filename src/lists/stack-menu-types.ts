/**
 * The folder lists as the sync engine, the account load and adding see them. The lists register themselves on
 * `BookmarksState.stackMenu`; where no list is on the page, callers find nothing there and only the tree changes.
 */
import type { StackRecord } from "../manager/stack-record.ts";

export interface StackMenuOperations {
  /** Shows a new or changed record in an open panel, in place of `existingRow` when there is one. */
  addItem(record: StackRecord, panel?: HTMLElement, existingRow?: HTMLElement): HTMLElement;
  /** Takes an item, and everything below a folder, out of the tree; rows and panels are the caller's. */
  deepRemoveStack(parentId: number, stackId: number): void;
  updateListTitle(record: StackRecord): void;
  updateListIcon(record: StackRecord): Promise<void>;
  /** Refreshes address, icon and title of every row of a record. */
  updateLists(record: StackRecord): Promise<void>;
}

/** Where an item stands, or stood before it was changed. */
export interface ItemPlace {
  stack_id?: number;
  parent_id?: number;
  order_id?: number;
}

/**
 * The one placement operation: keeps the tree and the open lists in step and the siblings at places 1 to n.
 * Without a record the item is removed. Resolves with the item's new place.
 */
export type AlterStackOrder = (
  oldPlace: ItemPlace,
  record?: StackRecord | null,
  target?: number | "end" | null,
  options?: { no_animation?: boolean },
) => Promise<number | undefined>;
