/**
 * Rows that don't lie where the tree has their items: one may be in somebody's hand, and others were dropped while an earlier
 * move was still being saved. Those stay where they were put until their own move begins. Lists build their rows without
 * single ones, and show those that were dropped together in their new place.
 */
import { childrenInOrder, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { type Destination, placeIn } from "../../server/sync/index.ts";

/** Item id → its row, and how many moves of it are still to begin: somebody may drop it again before the first. */
const dropped = new Map<number, { row: HTMLElement; moves: number }>();

/** Several items that go to a place together, as soon as the moves before them have ended. */
interface WaitingMove {
  destination: Destination;
  ids: ReadonlySet<number>;
  /** In the order in which they will stand there. */
  records: readonly StackRecord[];
}

const waiting = new Set<WaitingMove>();

export interface ShownMove {
  /** Where the items have been shown, and where they are now. */
  folders: ReadonlySet<number>;
  /** Ends it. Answers whether it was still so. */
  end(): boolean;
}

/** Has `shownItems` count a move as done already. */
export function showMove(items: readonly StackRecord[], destination: Destination): ShownMove {
  const ids = new Set(items.map(({ stack_id }) => stack_id));
  const earlier = [...waiting].map((move) => move.destination);
  const folders = new Set([...items, ...earlier].map(({ parent_id }) => parent_id));
  const inOrder = [...folders].sort((one, other) => one - other).flatMap(expectedItems);
  const move = { destination, ids, records: inOrder.filter(({ stack_id }) => ids.has(stack_id)) };
  waiting.add(move);
  return { folders: folders.add(destination.parent_id), end: () => waiting.delete(move) };
}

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

/** Whether an item is still to go to where its row was dropped by itself. */
export function isDroppedRow(stackId: number): boolean {
  return dropped.has(stackId);
}

/** Whether an item is still to go to where its row lies. */
export function isOnItsWay(stackId: number): boolean {
  return dropped.has(stackId) || [...waiting].some(({ ids }) => ids.has(stackId));
}

/** Whether an item's row lies, or is held, where the tree hasn't got the item. */
export function isMovedRow(stackId: number): boolean {
  return dropped.has(stackId) || account.draggedStackId === stackId;
}

/** What a folder shows: single rows that lie elsewhere are missing, those that were dropped there together are in their place. */
export function shownItems(folderId: number): readonly StackRecord[] {
  const items = expectedItems(folderId);
  const { draggedStackId } = account;
  if (!dropped.size && !draggedStackId) return items;
  return items.filter(({ stack_id }) => stack_id !== draggedStackId && !dropped.has(stack_id));
}

/** The items of a folder as the moves that wait will leave them. */
function expectedItems(folderId: number): readonly StackRecord[] {
  let items = childrenInOrder(account.stack, folderId);
  for (const { destination, ids, records } of waiting) {
    const isMoved = ({ stack_id }: StackRecord) => ids.has(stack_id);
    const isDestination = destination.parent_id === folderId;
    if (!isDestination && !items.some(isMoved)) continue;
    const others = items.filter((item) => !isMoved(item));
    items = isDestination ? others.toSpliced(placeIn(others, destination) - 1, 0, ...records) : others;
  }
  return items;
}
