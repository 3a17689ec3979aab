/**
 * Sessions. A session gives a device access to every account that is signed in there. Each sign-in starts a new
 * session, which takes over the accounts of the last one; the old token gives no access to anything new. Tokens are
 * random, stored only as digests, and replaced from time to time.
 */
import { randomBytes } from "node:crypto";
import type { Database } from "../database/index.ts";
import { digestOf } from "./secrets.ts";

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** Requests under way and other windows may still use a replaced token. */
export const REPLACED_TOKEN_LIFE = MINUTE;
export const TOKEN_RENEWAL = DAY;
/** The longest time for which browsers keep a cookie */
export const TOKEN_LIFE = 400 * DAY;
/** How long an account stays signed in without "Stay logged in" */
export const SHORT_SIGN_IN = DAY;

/** An SQL condition for rows of `signed_in`. Its parameter is the current time. */
export const IS_SIGNED_IN = "NOT signed_out AND (until IS NULL OR until > ?)";

/**
 * The value of `signed_out` if the sign-in was ended from another device, because this one may be lost. The account no
 * longer lists the device, and its pages have to delete the account's keys.
 */
const ENDED_ELSEWHERE = 2;

/** How long a sign-in may wait for its code */
const MAX_WAIT = DAY;
/** An SQL condition for rows of `waiting_sign_in`. Its parameter is the current time. */
export const IS_WAITING = `since > ? - ${MAX_WAIT}`;

/** The session of a request */
export interface Session {
  /** 0 if nothing is signed in on the device */
  device: number;
  /** A new token to send with the answer, or "" */
  newToken: string;
}

function issueToken(database: Database, device: number, now: number): string {
  const token = randomBytes(32).toString("base64url");
  database.run("INSERT INTO session_token (digest, device, created) VALUES (?, ?, ?)", digestOf(token), device, now);
  return token;
}

interface TokenRow {
  device: number;
  created: number;
  used: number;
  replaced: number | null;
}

/** Finds the session of a token. Unknown or expired tokens have none. */
export function openSession(database: Database, token: string, now: number): Session {
  const digest = digestOf(token);
  const row = database.one<TokenRow>(
    "SELECT device, created, used, replaced FROM session_token WHERE digest = ?",
    digest,
  );
  const end = Math.min(
    (row?.created ?? 0) + TOKEN_LIFE,
    (row?.replaced ?? Number.POSITIVE_INFINITY) + REPLACED_TOKEN_LIFE,
  );
  if (!row || now >= end) return { device: 0, newToken: "" };
  if (!row.used) {
    database.transaction(() => {
      database.run("UPDATE session_token SET used = 1 WHERE digest = ?", digest);
      endEarlier(database, row, now);
    });
  }
  const due = row.replaced === null && now >= row.created + TOKEN_RENEWAL;
  return { device: row.device, newToken: due ? renewToken(database, row.device, now) : "" };
}

/**
 * Invalidates older tokens when a new one is first used. Only then is it certain that the device has received it: if
 * the answer was lost, the device still uses the old one.
 */
function endEarlier(database: Database, { created, device }: TokenRow, now: number): void {
  const { follows, revokes } = database.one<{ follows: number | null; revokes: number | null }>(
    "SELECT follows, revokes FROM device WHERE id = ?",
    device,
  )!;
  database.run(
    "UPDATE session_token SET replaced = ? WHERE (device = ? AND created < ? OR device = ?) AND replaced IS NULL",
    now,
    device,
    created,
    follows,
  );
  if (!revokes) return;
  database.run("DELETE FROM device WHERE id = ?", follows);
  // Other devices may have been signed in with the old session in the meantime.
  signOutElsewhere(database, device, revokes, now);
  database.run("UPDATE device SET revokes = NULL WHERE id = ?", device);
}

/** Creates a new token for the session. Returns "" if one is already on its way with another answer. */
function renewToken(database: Database, device: number, now: number): string {
  return database.transaction(() => {
    const underWay = database.one(
      `SELECT 1 FROM session_token
       WHERE device IN (SELECT id FROM device WHERE id = ? OR follows = ?) AND created > ?`,
      device,
      device,
      now - REPLACED_TOKEN_LIFE,
    );
    if (underWay) return "";
    database.run("DELETE FROM session_token WHERE device = ? AND replaced < ?", device, now - REPLACED_TOKEN_LIFE);
    return issueToken(database, device, now);
  });
}

/** Gives a device a session if it has none, so that it can be recognized later, even without an account. */
export function ensureDevice(database: Database, session: Session, now: number): void {
  if (!session.device) beginSession(database, session, now);
}

/**
 * Starts the device's next session. It gives access to the same accounts as the last one, and replaces it when it is
 * first used.
 */
function beginSession(database: Database, session: Session, now: number): void {
  const last = session.device;
  const { id } = database.run(
    `INSERT INTO device (created, follows, first, opened)
     SELECT ?, id, first, opened FROM (SELECT 1) LEFT JOIN device ON id = ?`,
    now,
    last,
  );
  database.run("UPDATE device SET first = id WHERE id = ? AND first IS NULL", id);
  database.run(
    `INSERT INTO signed_in (device, account, since, until, signed_out)
     SELECT ?, account, since, until, signed_out FROM signed_in WHERE device = ?`,
    id,
    last,
  );
  database.run(
    "INSERT INTO collection_visit (collection, device) SELECT collection, ? FROM collection_visit WHERE device = ?",
    id,
    last,
  );
  database.run(
    `INSERT INTO waiting_sign_in (device, account, since, stays)
     SELECT ?, account, since, stays FROM waiting_sign_in WHERE device = ?`,
    id,
    last,
  );
  Object.assign(session, { device: id, newToken: issueToken(database, id, now) } satisfies Session);
}

/** Signs in an account on the device. */
export function signIn(database: Database, session: Session, account: number, stays: boolean, now: number): void {
  beginSession(database, session, now);
  database.run(
    `INSERT INTO signed_in (device, account, since, until) VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET since = iif(signed_out, excluded.since, since), until = excluded.until, signed_out = 0`,
    session.device,
    account,
    now,
    stays ? null : now + SHORT_SIGN_IN,
  );
  database.run("DELETE FROM waiting_sign_in WHERE device = ? AND account = ?", session.device, account);
}

/**
 * Starts a sign-in that waits for its code. It changes neither the accounts of the device nor whether they know the
 * device.
 */
export function awaitCode(database: Database, session: Session, account: number, stays: boolean, now: number): void {
  beginSession(database, session, now);
  database.run(
    `INSERT INTO waiting_sign_in (device, account, since, stays) VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET since = excluded.since, stays = excluded.stays`,
    session.device,
    account,
    now,
    stays ? 1 : 0,
  );
}

/**
 * Signs an account out on the device. The session ends with its last account. The next session gives access to nothing,
 * but the accounts still recognize the device.
 */
export function signOut(database: Database, session: Session, account: number, now: number): void {
  const { device } = session;
  // Another window may have received a newer session a moment ago.
  const here =
    "account = ? AND device IN (SELECT id FROM device WHERE first = (SELECT first FROM device WHERE id = ?))";
  database.run(`UPDATE signed_in SET signed_out = 1 WHERE ${here} AND NOT signed_out`, account, device);
  database.run(`DELETE FROM waiting_sign_in WHERE ${here}`, account, device);
  if (hasAccount(database, device, now)) return;
  if (database.one("SELECT 1 FROM device WHERE follows = ?", device)) {
    Object.assign(session, { device: 0, newToken: "" } satisfies Session);
  } else {
    beginSession(database, session, now);
    database.run("DELETE FROM collection_visit WHERE device = ?", session.device);
  }
  database.run("DELETE FROM device WHERE id = ?", device);
}

/**
 * Signs an account out on all other devices and, if `alsoHere` is set, on this one. Returns the number of devices. This
 * device gets a new session, because somebody else may know its token; the old one ends as soon as the new one is used.
 * With `forgetsKeys`, the other devices also delete the account's keys.
 */
export function revokeSignIns(
  database: Database,
  session: Session,
  account: number,
  alsoHere: boolean,
  now: number,
  forgetsKeys = false,
): number {
  const { device } = session;
  const others = signOutElsewhere(database, device, account, now, forgetsKeys);
  if (alsoHere) signOut(database, session, account, now);
  // A session that was started by this request can't be known to anybody else.
  const isNew = !database.one("SELECT 1 FROM session_token WHERE device = ? AND used", device);
  if (session.device === device && !isNew) {
    beginSession(database, session, now);
    database.run("UPDATE device SET revokes = ? WHERE id = ?", account, session.device);
  }
  return others + (alsoHere ? 1 : 0);
}

/**
 * Invalidates everything that could still sign in to an account: mailed codes and links, approvals, and codes for other
 * devices.
 */
export function revokePendingSignIns(database: Database, account: number): void {
  database.run(
    "UPDATE email_login SET used = 1 WHERE account = ? OR email = (SELECT email FROM account WHERE id = ?)",
    account,
    account,
  );
  database.run("DELETE FROM approval WHERE account = ?", account);
  database.run("DELETE FROM device_code WHERE account = ?", account);
}

/**
 * Signs an account out in all sessions except one. Sessions without an account end, unless they still have to make
 * their device delete its keys; until then they give access to nothing.
 */
function signOutElsewhere(database: Database, kept: number, account: number, now: number, forgetsKeys = false): number {
  const others = database.all<{ device: number; lives: number }>(
    `SELECT device, EXISTS (
       SELECT 1 FROM session_token AS token
       WHERE token.device = signed_in.device AND replaced IS NULL AND created > ?
     ) AS lives
     FROM signed_in WHERE account = ? AND device <> ? AND ${IS_SIGNED_IN}`,
    now - TOKEN_LIFE,
    account,
    kept,
    now,
  );
  revokePendingSignIns(database, account);
  database.run("DELETE FROM waiting_sign_in WHERE account = ? AND device <> ?", account, kept);
  if (forgetsKeys) {
    // Include sign-ins that have expired, because those devices still have the keys.
    database.run(
      "UPDATE signed_in SET signed_out = ? WHERE account = ? AND device <> ? AND NOT signed_out",
      ENDED_ELSEWHERE,
      account,
      kept,
    );
  }
  for (const { device } of others) {
    if (!forgetsKeys) database.run("DELETE FROM signed_in WHERE device = ? AND account = ?", device, account);
    if (hasAccount(database, device, now)) continue;
    if (forgetsKeys) database.run("DELETE FROM collection_visit WHERE device = ?", device);
    else database.run("DELETE FROM device WHERE id = ?", device);
  }
  return others.filter(({ lives }) => lives).length;
}

function hasAccount(database: Database, device: number, now: number): boolean {
  const row = database.one(
    `SELECT 1 FROM signed_in WHERE device = ? AND ${IS_SIGNED_IN}
     UNION ALL SELECT 1 FROM waiting_sign_in WHERE device = ? AND ${IS_WAITING}`,
    device,
    now,
    device,
    now,
  );
  return row !== undefined;
}

/** Whether the session should survive closing the browser */
export function isRemembered(database: Database, device: number): boolean {
  // Accounts that were signed out only count if there is no other one, because the next user may have decided
  // differently.
  const row = database.one<{ stays: number }>(
    "SELECT max(until IS NULL) AS stays FROM signed_in WHERE device = ? GROUP BY signed_out ORDER BY signed_out LIMIT 1",
    device,
  );
  return row?.stays === 1;
}

/**
 * Returns a number for the device if the account with this address is or was signed in there, and 0 for unknown
 * devices. Attempts are counted separately for each known device, so that strangers can't lock out the owner. The
 * number stays the same in later sessions.
 */
export function knownDevice(database: Database, session: Session, email: string): number {
  const known = database.one<{ first: number }>(
    `SELECT first FROM signed_in JOIN device ON device.id = signed_in.device JOIN account ON account.id = signed_in.account
     WHERE device.id = ? AND email = ? AND signed_out <> ${ENDED_ELSEWHERE}`,
    session.device,
    email,
  );
  return known?.first ?? 0;
}

/** Whether the account's sign-in on this device was ended from another device */
export function isEndedElsewhere(database: Database, { device }: Session, accountHash: string): boolean {
  const row = database.one(
    `SELECT 1 FROM signed_in JOIN account ON account.id = account
     WHERE device = ? AND hash = ? AND signed_out = ${ENDED_ELSEWHERE}`,
    device,
    accountHash,
  );
  return row !== undefined;
}

/** Deletes sessions whose tokens have all expired. */
export function forgetOldDevices(database: Database, now: number): void {
  database.run(
    `DELETE FROM device WHERE NOT EXISTS (
       SELECT 1 FROM session_token AS token
       WHERE token.device = device.id AND token.created > ? AND (replaced IS NULL OR replaced > ?)
     )`,
    now - TOKEN_LIFE,
    now - REPLACED_TOKEN_LIFE,
  );
}
