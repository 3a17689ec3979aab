/** Sorts a folder: at once in the tree and its list, then on the server. */
import type { StackEntry } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { openFolder } from "../../encryption/index.ts";
import { account, type SyncAnswer, type SyncEngine } from "../../server/state/index.ts";
import { reloadListRows } from "../rows/folder-rows.ts";
import { requireNetwork, saveOrder } from "./save-order.ts";
import { type SortMode, sortItems } from "./sort-orders.ts";

const CHANGES_PLACES: ReadonlySet<unknown> = new Set(["add", "move", "remove"]);

/**
 * Sorts a folder and saves that. Rejects when not everything could be saved: then the folder takes the order that the server
 * has.
 */
export async function sortFolder(
  folderId: number,
  mode: SortMode,
  isDescending: boolean,
  updateLoadingBar: (remaining: number, total: number) => void,
): Promise<void> {
  requireNetwork();
  const sync = account.proc.sync as SyncEngine;
  // It moves nothing by itself; as long as it is open, nobody else's changes meet an order that is only half saved.
  const ticket = await sync.beginMove([]);
  await openFolder(folderId);
  const items = Object.values<StackEntry>(account.stack[folderId] ?? {}).map((entry) => entry[0]);
  const before = items.map(({ order_id }) => order_id);
  const showPlaces = (places: readonly number[], records = items) => {
    records.forEach((record, index) => {
      record.order_id = places[index]!;
    });
    return reloadListRows(folderId);
  };
  /** Goes back to the old order, from which the server's events lead to the one that it has, however late they come. */
  const askServer = () => {
    void showPlaces(before);
    sync.failMove(ticket).catch((error) => console.error("The folder's order could not be read.", error));
  };

  const sorted = sortItems(items, mode, isDescending, account.stack);
  void showPlaces(
    sorted.map((_record, index) => index + 1),
    sorted,
  );
  try {
    const answers = await saveOrder(sorted, updateLoadingBar);
    // Places count from the siblings of their moment, which others have changed in between.
    if (bringMovesOfOthers(answers)) {
      askServer();
      return;
    }
    // Not before: the engine would take the events for done, and a failure couldn't bring them back.
    for (const answer of answers) await sync.generalUpdate(answer);
    await sync.finishMove({ success: true }, ticket);
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) throw error;
    console.error("Error sending order changes:", error);
    askServer();
    throw error;
  }
}

function bringMovesOfOthers(answers: readonly SyncAnswer[]): boolean {
  const own = new Set(answers.flatMap(({ sync_id, sync_ids = [] }) => [sync_id, ...sync_ids]).map(Number));
  return answers.some(({ updateSync = [] }) =>
    updateSync.some(({ event_action, sync_id }) => CHANGES_PLACES.has(event_action) && !own.has(Number(sync_id))),
  );
}
