/** Tells pages which of their open documents have changed. */
import { MAX_WATCHED_DOCUMENTS } from "../../shared/protocol/index.ts";
import type { AccountCall } from "../call/index.ts";

/** Those of the given documents whose text or title has changed since `cursor` */
export function changedDocuments(
  { account, database, visit }: AccountCall,
  watched: unknown,
  cursor: number,
): number[] {
  const ids = Array.isArray(watched)
    ? watched.slice(0, MAX_WATCHED_DOCUMENTS).map(Number).filter(Number.isSafeInteger)
    : [];
  // In collections, pages ask together with their locks.
  if (!ids.length || visit) return [];
  return database
    .all<{ id: number }>(
      `SELECT DISTINCT body ->> '$.stack_id' AS id FROM event
       WHERE account = ? AND seq > ? AND body ->> '$.event_action' = 'edit' AND body ->> '$.key' IN ('value', 'nickname')
         AND body ->> '$.stack_id' IN (SELECT value FROM json_each(?))`,
      account.id,
      cursor,
      JSON.stringify(ids),
    )
    .map(({ id }) => id);
}
