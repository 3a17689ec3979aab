/** The one way to move an item on the user's behalf, whichever screen it was moved in. */
import { childrenInOrder, locateStackItem, placeBeside } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { requestServices } from "../requests/index.ts";
import { AppState, type MoveTicket, type SavedMove, type SyncAnswer } from "../state/index.ts";
import { saveItems } from "./post-to-account.ts";

/** A place that somebody has chosen for an item. */
export interface WantedMove extends SavedMove {
  /**
   * Answers the item behind which it belongs, or null for the folder's first place. Asked when the move begins: until then,
   * others may come and go. `order_id` counts only where that item isn't in the folder.
   */
  follows?(): number | null;
}

export interface MoveOptions {
  /** The item stands in its new place, and nobody has confirmed it yet. */
  onPlaced?(): void;
}

/**
 * Moves an item at once and saves that. Resolves when the server has taken it over. When it hasn't, the item goes back to
 * where it stood, the user is told, and the promise rejects.
 */
export async function moveStackItem(
  { follows, ...requested }: WantedMove,
  { onPlaced }: MoveOptions = {},
): Promise<void> {
  const state = AppState.bookmarks;
  const sync = state.proc!.sync;
  const ticket = await begin(requested);
  let answer: SyncAnswer = { success: true };
  try {
    const [before] = ticket.before as [SavedMove];
    const [move] = ticket.moves as [SavedMove];
    const { item } = locateStackItem(state.stack!, before.stack_id, before.parent_id)!;
    const stays = before.parent_id === move.parent_id;
    const siblings = childrenInOrder(state.stack!, move.parent_id).filter((each) => each !== item);
    const leaderId = follows?.();
    const leader = siblings.findIndex(({ stack_id }) => stack_id === leaderId);
    if (leaderId === null || leader >= 0) move.order_id = leader + 2;
    move.order_id = placeBeside(siblings.length, move.order_id);
    if (!stays || before.order_id !== move.order_id) {
      item.parent_id = move.parent_id;
      await state.alterStackOrder!(before, item, move.order_id);
      onPlaced?.();
      answer = await saveItems("move", { ...move });
    }
  } catch (error) {
    await sync.failMove!(ticket).catch((failure) => console.error("The move could not be undone.", failure));
    throw error;
  }
  await sync.finishMove!(answer, ticket);
}

/** Opens the ticket. What fails here has changed nothing, and has told nobody yet. */
async function begin(move: SavedMove): Promise<MoveTicket> {
  try {
    return await AppState.bookmarks.proc!.sync.beginMove!([move]);
  } catch (error) {
    const { hard_message, lang } = requestServices();
    const text = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
    if (codeOf(error) !== REQUEST_CANCELED) hard_message(text, { priority: "P0", category: "bookmark-save" });
    throw error;
  }
}
