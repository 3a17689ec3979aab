/** The one way to move an item on the user's behalf, whichever screen it was moved in. */
import { childrenInOrder, locateStackItem, placeBeside } from "../../../shared/bookmarks/index.ts";
import { AppState, type SavedMove, type SyncAnswer } from "../state/index.ts";
import { saveItems } from "./post-to-account.ts";

/**
 * Moves an item at once and saves that. Resolves when the server has taken it over. When it hasn't, the item goes back to
 * where it stood, the user is told, and the promise rejects.
 */
export async function moveStackItem(requested: SavedMove): Promise<void> {
  const state = AppState.bookmarks;
  const sync = state.proc!.sync;
  const ticket = await sync.beginMove!([requested]);
  let answer: SyncAnswer = { success: true };
  try {
    const [before] = ticket.before as [SavedMove];
    const [move] = ticket.moves as [SavedMove];
    const { item } = locateStackItem(state.stack!, before.stack_id, before.parent_id)!;
    const stays = before.parent_id === move.parent_id;
    const siblings = childrenInOrder(state.stack!, move.parent_id).length - (stays ? 1 : 0);
    move.order_id = placeBeside(siblings, move.order_id);
    if (!stays || before.order_id !== move.order_id) {
      item.parent_id = move.parent_id;
      await state.alterStackOrder!(before, item, move.order_id);
      answer = await saveItems("move", { ...move });
    }
  } catch (error) {
    await sync.failMove!(ticket).catch((failure) => console.error("The move could not be undone.", failure));
    throw error;
  }
  await sync.finishMove!(answer, ticket);
}
