/** Sorts a folder: immediately in the tree and its list, then on the server. */
import type { StackEntry } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { decryptFolder } from "../../encryption/index.ts";
import { account, type SyncAnswer, type SyncEngine } from "../../server/state/index.ts";
import { reloadListRows } from "../rows/folder-rows.ts";
import { requireNetwork, saveOrder } from "./save-order.ts";
import { type SortMode, sortItems } from "./sort-orders.ts";

const CHANGES_PLACES: ReadonlySet<unknown> = new Set(["add", "move", "remove"]);

/**
 * Sorts a folder and saves its order. Rejects if not everything could be saved; the folder then gets the order that the
 * server has.
 */
export async function sortFolder(
  folderId: number,
  mode: SortMode,
  isDescending: boolean,
  updateLoadingBar: (remaining: number, total: number) => void,
): Promise<void> {
  requireNetwork();
  const sync = account.proc.sync as SyncEngine;
  // This ticket moves nothing itself. It keeps changes by others away while only a part of the order has been saved.
  const ticket = await sync.beginMove([]);
  await decryptFolder(folderId);
  const items = Object.values<StackEntry>(account.stack[folderId] ?? {}).map((entry) => entry[0]);
  const before = items.map(({ order_id }) => order_id);
  const showPlaces = (places: readonly number[], records = items) => {
    records.forEach((record, index) => {
      record.order_id = places[index]!;
    });
    return reloadListRows(folderId);
  };
  /**
   * Restores the old order and asks the server for its events. They are based on the old order, so they lead to the
   * right one even if they arrive late.
   */
  const askServer = () => {
    void showPlaces(before);
    sync.failMove(ticket).catch((error) => console.error("The folder's order could not be restored.", error));
  };

  const sorted = sortItems(items, mode, isDescending, account.stack);
  void showPlaces(
    sorted.map((_record, index) => index + 1),
    sorted,
  );
  try {
    const answers = await saveOrder(sorted, updateLoadingBar);
    // Each place is relative to the siblings at the time of its request, and others have changed the siblings in
    // between.
    if (applyMovesOfOthers(answers)) {
      askServer();
      return;
    }
    // Apply the events only now: otherwise the sync engine would regard them as done, and couldn't fetch them again
    // after a failure.
    for (const answer of answers) await sync.generalUpdate(answer);
    await sync.finishMove({ success: true }, ticket);
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) throw error;
    console.error("Error sending order changes:", error);
    askServer();
    throw error;
  }
}

function applyMovesOfOthers(answers: readonly SyncAnswer[]): boolean {
  const own = new Set(answers.flatMap(({ sync_id, sync_ids = [] }) => [sync_id, ...sync_ids]).map(Number));
  return answers.some(({ updateSync = [] }) =>
    updateSync.some(({ event_action, sync_id }) => CHANGES_PLACES.has(event_action) && !own.has(Number(sync_id))),
  );
}
