/** Brings items to the places that a list of moves names: back where they stood, or where a move was to take them. */
import { assertMoveKeepsTree, childrenInOrder, locateStackItem, placeBeside } from "../../../shared/bookmarks/index.ts";
import type { AppStateRecord, SavedMove } from "../state/index.ts";

/**
 * Places the items of the moves, one after the other. `forceRender` also places those that stand right already, so that
 * the lists show them there.
 */
export async function applySavedMoves(
  { bookmarks }: AppStateRecord,
  moves: readonly SavedMove[],
  { forceRender = false } = {},
): Promise<void> {
  const tree = bookmarks.stack!;
  for (const { stack_id, parent_id, order_id } of moves) {
    const found = locateStackItem(tree, stack_id, parent_id);
    const isSound = Number.isSafeInteger(parent_id) && Number.isSafeInteger(order_id) && order_id >= 1;
    if (!found || !isSound) throw new Error(`Item ${stack_id} can't be placed.`);
    const { item, parentId } = found;
    assertMoveKeepsTree(tree, item, parent_id);
    const siblings = childrenInOrder(tree, parent_id).length - (parentId === parent_id ? 1 : 0);
    const place = placeBeside(siblings, order_id);
    const oldPlace = { stack_id, parent_id: parentId, order_id: item.order_id };
    item.parent_id = parent_id;
    if (parentId === parent_id && item.order_id === place && !forceRender) continue;
    await bookmarks.alterStackOrder!(oldPlace, item, place);
  }
}

/** Puts items back where they stood together, whatever was done to them since. */
export async function restorePlaces(
  appState: AppStateRecord,
  before: readonly SavedMove[],
  options?: { forceRender: boolean },
): Promise<void> {
  // A place counts the siblings before it, so the items first get out of each other's way.
  if (before.length > 1) {
    const atEnd = before.map((move) => ({ ...move, order_id: Number.MAX_SAFE_INTEGER }));
    await applySavedMoves(appState, atEnd.reverse());
  }
  const inOrder = before.toSorted((one, other) => one.order_id - other.order_id);
  await applySavedMoves(appState, inOrder, options);
}
