/** The notifications of the sample account, like those that reminders send */
import { encodeFolderId } from "../../shared/bookmarks/index.ts";
import { accountByEmail } from "../access/index.ts";
import { addNotification, NOTIFICATION_LIFE } from "../accounts/index.ts";
import type { Database } from "../database/index.ts";
import { SEED_ACCOUNT } from "./seed.ts";

/**
 * Creates new notifications, because only their owner knows the links. Returns one line for each with its address and
 * purpose.
 */
export function seedNotifications(database: Database): string[] {
  const account = accountByEmail(database, SEED_ACCOUNT.email);
  if (!account) return [];
  const folder = database.one<{ stack_id: number }>(
    "SELECT stack_id FROM stack WHERE account = ? AND is_url = 0 AND parent_id = 0 ORDER BY order_id DESC LIMIT 1",
    account.id,
  );
  const target = folder ? `#~/${encodeFolderId(folder.stack_id)}` : "";
  const notification = { account: account.id, text: "Der Lesestapel vom letzten Herbst", target };
  const now = Date.now();
  return [
    `${addNotification(database, notification, now)} is a notification that leads into the account.`,
    `${addNotification(database, notification, now - NOTIFICATION_LIFE)} has expired.`,
  ];
}
