/** Accounts as they are stored, and which of them are signed in on a device. */
import { randomInt } from "node:crypto";
import type { AccountRow } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";
import { IS_SIGNED_IN, type Session, STILL_WAITS } from "./sessions.ts";

export interface Account extends AccountRow {
  id: number;
  hash: string;
  password: string;
  newsletter: number;
  /** Somebody has used a code or a link that was mailed to its address. */
  email_confirmed: number;
  created: number;
  login_count: number;
  /** "" while the account isn't encrypted. */
  key_check: string;
  /** The check of the key before, while a conversion runs. */
  key_check_old: string;
  /** When it got its key; 0 without one. */
  key_changed: number;
  /** The generation of the key that seals new items. */
  ete_index: number;
  /** The last generation that any of its keys has had. */
  last_ete_index: number;
  /** Its encryption is changing: items are written by the conversion alone. */
  converting: number;
}

/** What has to be known of a request to find out who asks. */
export interface Asking {
  readonly database: Database;
  readonly session: Session;
  /** In milliseconds. */
  readonly now: number;
}

const HASH_LETTERS = "abcdefghijklmnopqrstuvwxyz0123456789";
const HASH_LENGTH = 30;

/** Pages post to the second one when they sign out. */
const ACCOUNT_ENDPOINT = /^\/(?:bookmarks|logout)\/index\/acc\/([a-z0-9]{30})\/?$/;

function newHash(): string {
  return Array.from({ length: HASH_LENGTH }, () => HASH_LETTERS[randomInt(HASH_LETTERS.length)]).join("");
}

/** The hash of the account whose endpoint an address is, or "". */
export function accountHashOf(path: string): string {
  return path.match(ACCOUNT_ENDPOINT)?.[1] ?? "";
}

export function accountByEmail(database: Database, email: string): Account | undefined {
  return database.one<Account>("SELECT * FROM account WHERE email = ?", email);
}

export function accountById(database: Database, id: number): Account | undefined {
  return database.one<Account>("SELECT * FROM account WHERE id = ?", id);
}

/** Stores a new account; `password` is hashed. */
export function createAccount(
  database: Database,
  { email, name, password, newsletter }: Pick<Account, "email" | "name" | "password" | "newsletter">,
  now: number,
): Account {
  database.run(
    "INSERT INTO account (hash, email, name, password, newsletter, created, login_count) VALUES (?, ?, ?, ?, ?, ?, 0)",
    newHash(),
    email,
    name,
    password,
    newsletter,
    now,
  );
  return accountByEmail(database, email)!;
}

/** The accounts that are signed in on the request's device, the first one first. */
export function signedInAccounts({ database, now, session }: Asking): Account[] {
  return database.all<Account>(
    `SELECT account.* FROM signed_in JOIN account ON account.id = signed_in.account
     WHERE device = ? AND ${IS_SIGNED_IN} ORDER BY since, account.id`,
    session.device,
    now,
  );
}

/** Those whose sign-in there still waits for its code: they may be chosen, loaded and signed out, and nothing else. */
export function waitingAccounts(asking: Asking): Account[] {
  const { database, now, session } = asking;
  const signedIn = new Set(signedInAccounts(asking).map(({ id }) => id));
  return database
    .all<Account>(
      `SELECT account.* FROM waiting_sign_in JOIN account ON account.id = waiting_sign_in.account
       WHERE device = ? AND ${STILL_WAITS} ORDER BY since, account.id`,
      session.device,
      now,
    )
    .filter(({ id }) => !signedIn.has(id));
}

/** The account to open on the request's device: the one that was open there last, or the only one. */
export function accountToOpen(asking: Asking): Account | undefined {
  const accounts = [...signedInAccounts(asking), ...waitingAccounts(asking)];
  const device = asking.database.one<{ opened: number | null }>(
    "SELECT opened FROM device WHERE id = ?",
    asking.session.device,
  );
  return accounts.find(({ id }) => id === device?.opened) ?? (accounts.length === 1 ? accounts[0] : undefined);
}
