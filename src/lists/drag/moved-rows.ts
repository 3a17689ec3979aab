/**
 * Rows that don't lie where the tree has their items: one may be in somebody's hand, and others were dropped while an earlier
 * move was still being saved. Lists show these where they were dropped, as if their own moves were done.
 */
import { childrenInOrder, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { type Destination, placeIn } from "../../server/sync/index.ts";

/** It begins as soon as the moves before it have ended. */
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

/** Has lists show a move as done, from the next time on that they are aligned or built. */
export function showMove(items: readonly StackRecord[], destination: Destination): ShownMove {
  const ids = new Set(items.map(({ stack_id }) => stack_id));
  const earlier = [...waiting].map((move) => move.destination);
  const folders = new Set([...items, ...earlier].map(({ parent_id }) => parent_id));
  const inOrder = [...folders].sort((one, other) => one - other).flatMap(expectedItems);
  const move = { destination, ids, records: inOrder.filter(({ stack_id }) => ids.has(stack_id)) };
  waiting.add(move);
  return { folders: folders.add(destination.parent_id), end: () => waiting.delete(move) };
}

/** Whether an item is still to go to where its row lies. */
export function isOnItsWay(stackId: number): boolean {
  return [...waiting].some(({ ids }) => ids.has(stackId));
}

/** What a folder shows: its items as the moves that wait will leave them, without the one that is held. */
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
