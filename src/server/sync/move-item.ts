/** The one way to move items on the user's behalf, whichever screen they were moved in. */
import {
  childrenInOrder,
  locateStackItem,
  moveItems,
  placeBeside,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { requestServices } from "../requests/index.ts";
import { AppState, type MoveTicket, type SavedMove, type SyncAnswer } from "../state/index.ts";
import { saveItems } from "./post-to-account.ts";

/** A place that somebody has chosen. */
export interface Destination {
  /** The folder: 0 is the root, -1 the quick bar. */
  parent_id: number;
  /** Counted from 1, without the items that are moved there; beyond the end is the end. */
  order_id: number;
  /**
   * Answers the item behind which it is, or null for the folder's first place. Asked when the move begins: until then,
   * others may come and go. `order_id` counts only where that item isn't in the folder.
   */
  follows?(siblings: readonly StackRecord[]): number | null;
}

/** A place that somebody has chosen for an item. */
export interface WantedMove extends Destination {
  stack_id: number;
  /** The folder in which the item is expected. When it has left that one, it isn't moved. */
  from?: number;
}

export interface MoveOptions {
  /** The items stand in their new places, and nobody has confirmed it yet. */
  onPlaced?(): void;
}

/** The place that a destination means beside the items that are there already. */
export function placeIn(siblings: readonly StackRecord[], { follows, order_id }: Destination): number {
  const leaderId = follows?.(siblings);
  const leader = siblings.findIndex(({ stack_id }) => stack_id === leaderId);
  return placeBeside(siblings.length, leaderId === null || leader >= 0 ? leader + 2 : order_id);
}

/**
 * Moves an item at once and saves that. Resolves when the server has taken it over. When it hasn't, the item goes back to
 * where it stood, the user is told, and the promise rejects.
 */
export async function moveStackItem(
  { from, stack_id, ...destination }: WantedMove,
  { onPlaced }: MoveOptions = {},
): Promise<void> {
  const state = AppState.bookmarks;
  const ticket = await begin([stack_id], destination.parent_id);
  await carryOut(ticket, async () => {
    const [before] = ticket.before as [SavedMove];
    const [move] = ticket.moves as [SavedMove];
    if (from !== undefined && before.parent_id !== from) {
      tellOfFailure();
      throw new Error(`Item ${stack_id} lies in another folder by now.`);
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
 * The same for several items. They stand one after the other at their destination: those of one folder keep their order, and
 * folders follow each other by their ids.
 */
export async function moveStackItems(
  ids: readonly number[],
  destination: Destination,
  { onPlaced }: MoveOptions = {},
): Promise<void> {
  if (!ids.length) return;
  const { parent_id } = destination;
  const ticket = await begin(ids, parent_id);
  await carryOut(ticket, async () => {
    const tree = AppState.bookmarks.stack!;
    ticket.before.sort((one, other) => one.parent_id - other.parent_id || one.order_id - other.order_id);
    const items = ticket.before.map((place) => locateStackItem(tree, place.stack_id, place.parent_id)!.item);
    const moving = new Set(items);
    const first = placeIn(
      childrenInOrder(tree, parent_id).filter((each) => !moving.has(each)),
      destination,
    );
    ticket.moves = items.map(({ stack_id }, index) => ({ stack_id, parent_id, order_id: first + index }));
    const stands = ({ order_id, stack_id }: SavedMove, index: number) =>
      ticket.before[index]!.parent_id === parent_id &&
      ticket.before[index]!.order_id === order_id &&
      ticket.before[index]!.stack_id === stack_id;
    if (ticket.moves.every(stands)) return { success: true };

    // All to the end first: a place counts the siblings before it.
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

/** Opens the ticket. What fails here has changed nothing, and has told nobody yet. */
async function begin(ids: readonly number[], parent_id: number): Promise<MoveTicket> {
  try {
    const moves = ids.map((stack_id) => ({ stack_id, parent_id, order_id: 1 }));
    return await AppState.bookmarks.proc!.sync.beginMove!(moves);
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) tellOfFailure();
    throw error;
  }
}

/** Ends the ticket with what `save` answers. When that fails, the items go back. */
async function carryOut(ticket: MoveTicket, save: () => Promise<SyncAnswer>): Promise<void> {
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

function tellOfFailure(): void {
  const { hard_message, lang } = requestServices();
  const text = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
  hard_message(text, { priority: "P0", category: "bookmark-save" });
}
