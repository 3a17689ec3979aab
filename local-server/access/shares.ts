/** What each account has published, as its own pages know it, and what is left of that when a folder goes. */
import type { NewEvent, WebFeedShares } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";
import { type Collection, hasAddress } from "./collections.ts";

/** The collections of an account that have an address, by their folders. */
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

/** The event that tells the account's other windows of a change. */
export function sharesEvent(database: Database, account: number): NewEvent {
  return { table: "users", event_action: "edit", key: "web_feeds", value: readShares(database, account) } as NewEvent;
}

/** Removes the collections whose folders have gone; their names are free again. Answers whether there were any. */
export function dropLostCollections(database: Database, account: number): boolean {
  const { changes } = database.run(
    `DELETE FROM collection WHERE account = ? AND folder <> 0
       AND NOT EXISTS (SELECT 1 FROM stack WHERE stack_id = folder)`,
    account,
  );
  return changes > 0;
}
