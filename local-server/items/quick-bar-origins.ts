/**
 * The items from which the shortcuts on the quick bar were created. Pages receive this with the account's settings, as
 * texts: shortcut id to origin id.
 */
import type { Change } from "../write/index.ts";

const CATEGORY = "quick_bar_origin";

/** Stores the origin of a shortcut and notifies the account's windows. */
export function saveOrigin({ account, database, log, now }: Change, shortcut: number, origin: number): void {
  const value = String(origin);
  database.run(
    "INSERT INTO setting (account, category, name, value, modified) VALUES (?, ?, ?, ?, ?)",
    account.id,
    CATEGORY,
    String(shortcut),
    JSON.stringify(value),
    now,
  );
  const key = `${CATEGORY}:${shortcut}` as const;
  log({ event_action: "edit", table: "settings", data_type: "quick_bar", key, value, stack_id: shortcut });
}

/** Deletes the origins of shortcuts that no longer exist. Pages do the same themselves. */
export function deleteOrphanedOrigins({ account, database }: Change): void {
  database.run(
    `DELETE FROM setting
     WHERE account = ? AND category = ? AND CAST(name AS INTEGER) NOT IN (SELECT stack_id FROM stack)`,
    account.id,
    CATEGORY,
  );
}
