/**
 * Rows that don't lie where the tree has their items: one may be in somebody's hand, and others were dropped while an earlier
 * move was still being saved. Those stay where they were put until their own move begins. Lists build their rows without them.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";

/** Item id → its row, and how many moves of it are still to begin: somebody may drop it again before the first. */
const dropped = new Map<number, { row: HTMLElement; moves: number }>();

/** Leaves a dropped row where it lies until `takeDroppedRow`. */
export function keepDroppedRow(stackId: number, row: HTMLElement): void {
  dropped.set(stackId, { row, moves: (dropped.get(stackId)?.moves ?? 0) + 1 });
}

/** The row of an item that is about to take its place in the tree; nothing when none was dropped, or once more since. */
export function takeDroppedRow(stackId: number): HTMLElement | undefined {
  const last = dropped.get(stackId);
  if (!last || --last.moves) return undefined;
  dropped.delete(stackId);
  return last.row;
}

/** Whether an item is still to go to where its row was dropped. */
export function isDroppedRow(stackId: number): boolean {
  return dropped.has(stackId);
}

/** Whether an item's row lies, or is held, where the tree hasn't got the item. */
export function isMovedRow(stackId: number): boolean {
  return dropped.has(stackId) || account.draggedStackId === stackId;
}

/** The items without those whose rows lie elsewhere. */
export function withoutMovedRows(items: readonly StackRecord[]): readonly StackRecord[] {
  const { draggedStackId } = account;
  if (!dropped.size && !draggedStackId) return items;
  return items.filter(({ stack_id }) => stack_id !== draggedStackId && !dropped.has(stack_id));
}
