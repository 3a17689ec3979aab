/**
 * Rows whose place differs from that of their items in the tree: one may be in the middle of a drag, and others may
 * have been dropped while an earlier move is still being saved. Lists show these where they were dropped, as if their
 * moves were done.
 */
import { childrenInOrder, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { type Destination, placeIn } from "../../server/sync/index.ts";

/** A move that starts as soon as the moves before it have ended. */
interface WaitingMove {
  destination: Destination;
  ids: ReadonlySet<number>;
  /** In their future order. */
  records: readonly StackRecord[];
}

const waiting = new Set<WaitingMove>();

export interface ShownMove {
  /** The old and new folders. */
  folders: ReadonlySet<number>;
  /** Stops showing the move as done. Returns false if that had happened before. */
  end(): boolean;
}

/** Shows a move as done, whenever lists are aligned or built from now on. */
export function showMove(items: readonly StackRecord[], destination: Destination): ShownMove {
  const ids = new Set(items.map(({ stack_id }) => stack_id));
  const earlier = [...waiting].map((move) => move.destination);
  const folders = new Set([...items, ...earlier].map(({ parent_id }) => parent_id));
  const inOrder = [...folders].sort((one, other) => one - other).flatMap(expectedItems);
  const move = { destination, ids, records: inOrder.filter(({ stack_id }) => ids.has(stack_id)) };
  waiting.add(move);
  return { folders: folders.add(destination.parent_id), end: () => waiting.delete(move) };
}

/** Whether an item hasn't been moved yet to where its row is. */
export function isMovePending(stackId: number): boolean {
  return [...waiting].some(({ ids }) => ids.has(stackId));
}

/** The items that a folder shows: as they will be after all waiting moves, without the one that is being dragged. */
export function shownItems(folderId: number): readonly StackRecord[] {
  const items = expectedItems(folderId);
  const { draggedStackId } = account;
  return draggedStackId ? items.filter(({ stack_id }) => stack_id !== draggedStackId) : items;
}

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
