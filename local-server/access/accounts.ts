/** Stored accounts, and which of them are signed in on a device */
import { randomInt } from "node:crypto";
import type { AccountRow } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";
import { IS_SIGNED_IN, IS_WAITING, type Session } from "./sessions.ts";

export interface Account extends AccountRow {
  id: number;
  hash: string;
  password: string;
  newsletter: number;
  /** The owner has used a code or link that was mailed to the address. */
  email_confirmed: number;
  created: number;
  login_count: number;
  /** "" if the account isn't encrypted */
  key_check: string;
  /** The check of the previous key, during a conversion */
  key_check_old: string;
  /** When the account got its key; 0 without one */
  key_changed: number;
  /** The generation of the key that encrypts new items */
  ete_index: number;
  /** The last generation that any key of the account has had */
  last_ete_index: number;
  /** The account's encryption is being changed, so only the conversion may write items. */
  converting: number;
}

/** What is needed of a request to identify the caller */
export interface Asking {
  readonly database: Database;
  readonly session: Session;
  /** In milliseconds */
  readonly now: number;
}

const HASH_LETTERS = "abcdefghijklmnopqrstuvwxyz0123456789";
const HASH_LENGTH = 30;

/** Pages use the second one to sign out. */
const ACCOUNT_ENDPOINT = /^\/(?:bookmarks|logout)\/index\/acc\/([a-z0-9]{30})\/?$/;

function newHash(): string {
  return Array.from({ length: HASH_LENGTH }, () => HASH_LETTERS[randomInt(HASH_LETTERS.length)]).join("");
}

/** The hash of the account at whose endpoint an address points, or "" */
export function accountHashOf(path: string): string {
  return path.match(ACCOUNT_ENDPOINT)?.[1] ?? "";
}

export function accountByEmail(database: Database, email: string): Account | undefined {
  return database.one<Account>("SELECT * FROM account WHERE email = ?", email);
}

export function accountById(database: Database, id: number): Account | undefined {
  return database.one<Account>("SELECT * FROM account WHERE id = ?", id);
}

/** Stores a new account. `password` is the hash. */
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

/** The accounts that are signed in on the request's device, in order */
export function signedInAccounts({ database, now, session }: Asking): Account[] {
  return database.all<Account>(
    `SELECT account.* FROM signed_in JOIN account ON account.id = signed_in.account
     WHERE device = ? AND ${IS_SIGNED_IN} ORDER BY since, account.id`,
    session.device,
    now,
  );
}

/** The accounts on this device whose sign-in still waits for a code. They can only be chosen, loaded and signed out. */
export function waitingAccounts(asking: Asking): Account[] {
  const { database, now, session } = asking;
  const signedIn = new Set(signedInAccounts(asking).map(({ id }) => id));
  return database
    .all<Account>(
      `SELECT account.* FROM waiting_sign_in JOIN account ON account.id = waiting_sign_in.account
       WHERE device = ? AND ${IS_WAITING} ORDER BY since, account.id`,
      session.device,
      now,
    )
    .filter(({ id }) => !signedIn.has(id));
}

/** The account to open on the request's device: the last one that was open there, or the only one */
export function accountToOpen(asking: Asking): Account | undefined {
  const accounts = [...signedInAccounts(asking), ...waitingAccounts(asking)];
  const device = asking.database.one<{ opened: number | null }>(
    "SELECT opened FROM device WHERE id = ?",
    asking.session.device,
  );
  return accounts.find(({ id }) => id === device?.opened) ?? (accounts.length === 1 ? accounts[0] : undefined);
}
