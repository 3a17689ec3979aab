/** Notifications link to an account from outside. If it isn't signed in, the page asks for its password. */
import { randomBytes } from "node:crypto";
import { decodeFolderToken } from "../../shared/bookmarks/index.ts";
import { readReminderLink } from "../../shared/protocol/index.ts";
import { type Account, accountById, checkAccountPassword, digestOf, signedInAccounts } from "../access/index.ts";
import type { Call, Handlers } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { signInByPassword } from "./sign-in.ts";

/** How long the link of a notification works */
export const NOTIFICATION_LIFE = 30 * 24 * 60 * 60_000;

interface Notification {
  account: number;
  text: string;
  target: string;
}

/**
 * Stores a notification, and returns the path of its page. `target` is the fragment of its subject in the account's
 * address, or "".
 */
export function addNotification(database: Database, { account, target, text }: Notification, now: number): string {
  const hash = randomBytes(32).toString("hex");
  database.run(
    "INSERT INTO notification (digest, account, text, target, until) VALUES (?, ?, ?, ?, ?)",
    digestOf(hash),
    account,
    text,
    target,
    now + NOTIFICATION_LIFE,
  );
  return `/notify/${hash}`;
}

function findNotification({ database, now }: Call, hash: string): Notification | undefined {
  return database.one<Notification>(
    "SELECT account, text, target FROM notification WHERE digest = ? AND until > ?",
    digestOf(hash),
    now,
  );
}

/** Whether the item of the notification was deleted */
function isGone(database: Database, { account, target }: Notification): boolean {
  const item = readReminderLink(target)?.stackId ?? decodeFolderToken(target);
  return item > 0 && !database.one("SELECT 1 FROM stack WHERE stack_id = ? AND account = ?", item, account);
}

const describe = ({ email, icon, name }: Account) => ({ name, email, icon });

export const notificationProcedures = {
  notify_get({ notification_hash }, call) {
    const { database } = call;
    const notification = findNotification(call, notification_hash);
    if (!notification) return { success: "false", expired: "true" };
    const account = accountById(database, notification.account)!;
    const { target, text } = notification;
    if (isGone(database, notification)) return { success: "true", gone: "true" };
    if (signedInAccounts(call).some(({ id }) => id === account.id)) {
      return { success: "true", logged_in: "true", already_logged_in: "true", hash: account.hash, target };
    }
    return { success: "true", card: "true", ...describe(account), text };
  },

  async notify_login({ notification_hash, password }, call) {
    const { database } = call;
    const notification = findNotification(call, notification_hash);
    if (!notification) return { success: "false", password: "[[This notification has expired. =ntfexp]]" };
    const { email, password: stored } = accountById(database, notification.account)!;
    const verdict = await checkAccountPassword(call, email, password, stored);
    if (verdict !== "right") {
      return {
        success: "false",
        password:
          verdict === "wrong"
            ? "[[This is not the right password. =mgpwrg]]"
            : "[[Too many wrong passwords. Wait 15 minutes. =upwwt6]]",
      };
    }
    return database.transaction(() => {
      const account = accountById(database, notification.account);
      if (!account) return { success: "false" };
      return { ...signInByPassword(call, account), target: notification.target };
    });
  },
} satisfies Partial<Handlers>;
