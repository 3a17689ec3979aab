/** Moves items to the positions in a list of moves: back to their old places, or to the new ones. */
import {
  assertMoveKeepsTree,
  childrenInOrder,
  clampPlace,
  type ItemMove,
  locateStackItem,
  moveItems,
} from "../../../shared/bookmarks/index.ts";
import type { AppStateRecord, SavedMove } from "../state/index.ts";

/**
 * Moves the items one after the other. `forceRender` includes those that are already in place, so that the lists show
 * them there.
 */
export async function applySavedMoves(
  { bookmarks }: AppStateRecord,
  moves: readonly SavedMove[],
  { forceRender = false } = {},
): Promise<void> {
  const tree = bookmarks.stack!;
  for (const { stack_id, parent_id, order_id } of moves) {
    const found = locateStackItem(tree, stack_id, parent_id);
    const isValid = Number.isSafeInteger(parent_id) && Number.isSafeInteger(order_id) && order_id >= 1;
    if (!found || !isValid) throw new Error(`Item ${stack_id} can't be placed.`);
    const { item, parentId } = found;
    assertMoveKeepsTree(tree, item, parent_id);
    const siblings = childrenInOrder(tree, parent_id).length - (parentId === parent_id ? 1 : 0);
    const place = clampPlace(siblings, order_id);
    const oldPlace = { stack_id, parent_id: parentId, order_id: item.order_id };
    item.parent_id = parent_id;
    if (parentId === parent_id && item.order_id === place && !forceRender) continue;
    await bookmarks.alterStackOrder!(oldPlace, item, place);
  }
}

/**
 * Moves several items back to their previous places, but only in the tree. Returns the folders whose lists have to be
 * updated.
 */
export function restoreTogether({ bookmarks }: AppStateRecord, before: readonly SavedMove[]): Set<number> {
  const tree = bookmarks.stack!;
  function* moves(): Generator<ItemMove> {
    const places = before.toSorted((one, other) => one.order_id - other.order_id);
    // Move all items to the end first, because positions count the siblings before them.
    for (const atEnd of [true, false]) {
      for (const { order_id, parent_id, stack_id } of places) {
        const found = locateStackItem(tree, stack_id, parent_id);
        if (!found) throw new Error(`Item ${stack_id} can't be placed.`);
        assertMoveKeepsTree(tree, found.item, parent_id);
        yield { item: found.item, parentId: parent_id, place: atEnd ? "end" : order_id };
      }
    }
  }
  const folders = moveItems(tree, moves());
  for (const { parent_id } of before) folders.add(parent_id);
  return folders;
}
