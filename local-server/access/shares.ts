/** What an account has published, as its own pages show it, and cleaning up when a folder is deleted */
import type { NewEvent, WebFeedShares } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";
import { type Collection, hasAddress, NO_ADDRESS } from "./collections.ts";

/** The settings of a page that contain texts of its owner, and its logo */
const OWN_TEXTS = [
  "branding.wordmark",
  "branding.links",
  "branding.qrCustomUrl",
  "branding.logo",
  "kiosk.attractMessage",
];

/** The collections of an account that have an address, by folder */
export function readShares(database: Database, account: number): WebFeedShares {
  const collections = database.all<Collection>("SELECT * FROM collection WHERE account = ?", account);
  return Object.fromEntries(
    collections.filter(hasAddress).map(({ folder, password, path, published, title }) => [
      folder,
      {
        stack_id: folder,
        path,
        web_feed_name: title,
        publish: published ? 1 : 0,
        password: password ? "true" : "",
      } as const,
    ]),
  );
}

/** The event that tells the account's other windows about a change */
export function sharesEvent(database: Database, account: number): NewEvent {
  return { table: "users", event_action: "edit", key: "web_feeds", value: readShares(database, account) } as NewEvent;
}

/** Removes a page's address, and everything that could lock out its owner when the page gets a new one. */
export function closeCollection(database: Database, id: number): void {
  database.run(
    "UPDATE collection SET path = ?, published = 0, password = '', kiosk_password = '' WHERE id = ?",
    NO_ADDRESS + id,
    id,
  );
  database.run(
    "DELETE FROM collection_setting WHERE collection = ? AND category = 'kiosk' AND name IN ('autoActivate', 'enabled')",
    id,
  );
  forgetVisitors(database, id);
}

/** Makes visitors enter a page's password again. */
export function forgetVisitors(database: Database, collection: number): void {
  database.run("DELETE FROM collection_visit WHERE collection = ?", collection);
}

/**
 * Removes all texts about bookmarks from an account's public pages, together with their addresses. Members and the look
 * are kept. Returns whether there were any pages.
 */
export function deleteCollectionTexts(database: Database, account: number): boolean {
  const pages = database.all<{ id: number }>("SELECT id FROM collection WHERE account = ?", account);
  for (const { id } of pages) {
    closeCollection(database, id);
    database.run("UPDATE collection SET title = '', description = '', icon = '' WHERE id = ?", id);
    database.run(
      `DELETE FROM collection_setting
       WHERE collection = ? AND category || '.' || name IN (SELECT value FROM json_each(?))`,
      id,
      JSON.stringify(OWN_TEXTS),
    );
  }
  return pages.length > 0;
}

/**
 * Deletes collections whose folders no longer exist, so that their names are free again. Returns whether there were
 * any.
 */
export function deleteOrphanedCollections(database: Database, account: number): boolean {
  const { changes } = database.run(
    `DELETE FROM collection WHERE account = ? AND folder <> 0
       AND NOT EXISTS (SELECT 1 FROM stack WHERE stack_id = folder)`,
    account,
  );
  return changes > 0;
}
