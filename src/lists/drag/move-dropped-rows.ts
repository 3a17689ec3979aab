/** Has several items moved together. Their rows lie in the new place at once, also while earlier moves are still being saved. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { type Destination, moveStackItems } from "../../server/sync/index.ts";
import { alignLists } from "../rows/align-lists.ts";
import { showMove } from "./moved-rows.ts";

/** Resolves when the server has taken the move over. When it hasn't, the rows go back, and it rejects. */
export async function moveDroppedRows(
  records: readonly StackRecord[],
  destination: Destination,
  onPlaced?: () => void,
): Promise<void> {
  const { end, folders } = showMove(records, destination);
  alignLists(folders);
  const show = () => {
    end();
    onPlaced?.();
  };
  try {
    const ids = records.map(({ stack_id }) => stack_id);
    await moveStackItems(ids, destination, { onPlaced: show });
  } finally {
    // Nothing has placed them: they have stayed where they were.
    if (end()) alignLists(folders);
  }
}
