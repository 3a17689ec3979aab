/** Moves items for the user. All screens use this. */
import {
  childrenInOrder,
  clampPlace,
  locateStackItem,
  moveItems,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { requestServices } from "../requests/index.ts";
import { AppState, type MoveTicket, type SavedMove, type SyncAnswer } from "../state/index.ts";
import { saveItems } from "./post-to-account.ts";

/** A position that the user has chosen */
export interface Destination {
  /** The folder: 0 for the root, -1 for the quick bar */
  parent_id: number;
  /** Counted from 1, without the moved items. Larger numbers mean the end. */
  order_id: number;
  /**
   * Returns the item before the position, or null for the first position in the folder. Called when the move starts,
   * because others may change the folder until then. `order_id` is only used if that item is no longer in the folder.
   */
  follows?(siblings: readonly StackRecord[]): number | null;
}

/** A position that the user has chosen for an item */
export interface WantedMove extends Destination {
  stack_id: number;
  /** The current folder of the item. If it has left that folder, it isn't moved. */
  from?: number;
}

export interface MoveOptions {
  /** Called when the items are in their new places, before the server has confirmed it. */
  onPlaced?(): void;
}

/** Converts a destination to a position among the items that are already there. */
export function placeIn(siblings: readonly StackRecord[], { follows, order_id }: Destination): number {
  const leaderId = follows?.(siblings);
  const leader = siblings.findIndex(({ stack_id }) => stack_id === leaderId);
  return clampPlace(siblings.length, leaderId === null || leader >= 0 ? leader + 2 : order_id);
}

/**
 * Moves an item immediately and saves the move. Resolves when the server has confirmed it. Otherwise the item goes
 * back, the user is told, and the promise rejects.
 */
export async function moveStackItem(
  { from, stack_id, ...destination }: WantedMove,
  { onPlaced }: MoveOptions = {},
): Promise<void> {
  const state = AppState.bookmarks;
  const ticket = await begin([stack_id], destination.parent_id);
  await runMove(ticket, async () => {
    const [before] = ticket.before as [SavedMove];
    const [move] = ticket.moves as [SavedMove];
    if (from !== undefined && before.parent_id !== from) {
      showMoveFailure();
      throw new Error(`Item ${stack_id} is in another folder by now.`);
    }
    const { item } = locateStackItem(state.stack!, before.stack_id, before.parent_id)!;
    const siblings = childrenInOrder(state.stack!, move.parent_id).filter((each) => each !== item);
    move.order_id = placeIn(siblings, destination);
    if (before.parent_id === move.parent_id && before.order_id === move.order_id) return { success: true };
    item.parent_id = move.parent_id;
    await state.alterStackOrder!(before, item, move.order_id);
    onPlaced?.();
    return saveItems("move", { ...move });
  });
}

/**
 * Moves several items. They end up next to each other: items of the same folder keep their order, and folders are
 * sorted by id.
 */
export async function moveStackItems(
  ids: readonly number[],
  destination: Destination,
  { onPlaced }: MoveOptions = {},
): Promise<void> {
  if (!ids.length) return;
  const { parent_id } = destination;
  const ticket = await begin(ids, parent_id);
  await runMove(ticket, async () => {
    const tree = AppState.bookmarks.stack!;
    ticket.before.sort((one, other) => one.parent_id - other.parent_id || one.order_id - other.order_id);
    const items = ticket.before.map((place) => locateStackItem(tree, place.stack_id, place.parent_id)!.item);
    const moving = new Set(items);
    const first = placeIn(
      childrenInOrder(tree, parent_id).filter((each) => !moving.has(each)),
      destination,
    );
    ticket.moves = items.map(({ stack_id }, index) => ({ stack_id, parent_id, order_id: first + index }));
    const isInPlace = ({ order_id, stack_id }: SavedMove, index: number) =>
      ticket.before[index]!.parent_id === parent_id &&
      ticket.before[index]!.order_id === order_id &&
      ticket.before[index]!.stack_id === stack_id;
    if (ticket.moves.every(isInPlace)) return { success: true };

    // Move all items to the end first, because positions count the siblings before them.
    const toEnd = items.map((item) => ({ item, parentId: parent_id, place: "end" as const }));
    const toPlace = items.map((item, index) => ({ item, parentId: parent_id, place: first + index }));
    const folders = moveItems(tree, [...toEnd, ...toPlace]);
    AppState.bookmarks.stackMenu?.alignLists?.(folders);
    onPlaced?.();
    return saveItems("multi_move", {
      parent_id,
      stack_ids: ticket.moves.map(({ stack_id }) => stack_id).join(","),
      order_id: first,
      stack_orders: ticket.moves.map(({ order_id }) => order_id).join(","),
    });
  });
}

/** Opens a ticket. If this fails, nothing has changed, and the user hasn't been told. */
async function begin(ids: readonly number[], parent_id: number): Promise<MoveTicket> {
  try {
    const moves = ids.map((stack_id) => ({ stack_id, parent_id, order_id: 1 }));
    return await AppState.bookmarks.proc!.sync.beginMove!(moves);
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) showMoveFailure();
    throw error;
  }
}

/** Ends the ticket with the answer to `save`. If that fails, the items go back. */
async function runMove(ticket: MoveTicket, save: () => Promise<SyncAnswer>): Promise<void> {
  const { sync } = AppState.bookmarks.proc!;
  let answer: SyncAnswer;
  try {
    answer = await save();
  } catch (error) {
    await sync.failMove!(ticket).catch((failure) => console.error("The move could not be undone.", failure));
    throw error;
  }
  await sync.finishMove!(answer, ticket);
}

function showMoveFailure(): void {
  const { hard_message, lang } = requestServices();
  const text = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
  hard_message(text, { priority: "P0", category: "bookmark-save" });
}
