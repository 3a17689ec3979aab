/**
 * Sessions: by its session a device reaches every account that is signed in there. Each sign-in begins a new one, which takes
 * over what the last one reached: whoever knows that one's token gets into nothing more by it. Tokens are random and stored as
 * digests only, and a newer one takes their place from time to time.
 */
import { randomBytes } from "node:crypto";
import type { Database } from "../database/index.ts";
import { digestOf } from "./secrets.ts";

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** Requests under way and other windows still carry a replaced token. */
export const REPLACED_TOKEN_LIFE = MINUTE;
export const TOKEN_RENEWAL = DAY;
/** The longest time for which browsers keep a cookie. */
export const TOKEN_LIFE = 400 * DAY;
/** How long an account stays signed in where people asked not to be remembered. */
export const SHORT_SIGN_IN = DAY;

/** The condition for rows of `signed_in`; its one value is the time. */
export const IS_SIGNED_IN = "NOT signed_out AND (until IS NULL OR until > ?)";

/**
 * Stands in `signed_out` where somebody has ended the sign-in from another device, because this one may be lost: the account doesn't
 * know it any more, and its pages have to forget the account's keys.
 */
const ENDED_ELSEWHERE = 2;

/** How long a sign-in waits for its code. */
const LONGEST_WAIT = DAY;
/** The condition for rows of `waiting_sign_in`; its one value is the time. */
export const STILL_WAITS = `since > ? - ${LONGEST_WAIT}`;

/** One request's view of its device's session. */
export interface Session {
  /** 0 while nothing is signed in there. */
  device: number;
  /** A token that the answer has to hand out, or "". */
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

/** The session that a token opens. An unknown or outdated token opens none. */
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
 * Ends what a token has taken the place of, at its first use. Only then is it certain that the device has it: had the answer
 * been lost, the old one would still be in use.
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
  // Whoever had the old session may have let others in by it in the meantime.
  signOutElsewhere(database, device, revokes, now);
  database.run("UPDATE device SET revokes = NULL WHERE id = ?", device);
}

/** A new token for the session, or "" when one is on its way in the answer to another request. */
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

/** Gives a device a session, unless it has one: by it the device is known again, with or without an account. */
export function ensureDevice(database: Database, session: Session, now: number): void {
  if (!session.device) beginSession(database, session, now);
}

/** Begins the device's next session. It reaches what the last one reaches, and takes its place at its first use. */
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

/** Signs an account in on the session's device. */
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

/** Begins a sign-in that waits for its code. The accounts of this device don't change by it, nor does the device get known. */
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
 * Signs an account out on the session's device. With the last account the session ends; the next one reaches nothing, but by
 * it the accounts still know the device.
 */
export function signOut(database: Database, session: Session, account: number, now: number): void {
  const { device } = session;
  // Another window may have got a newer session a moment ago.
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
 * Signs an account out on all other devices, and here as well if it is asked for. Answers on how many. This device gets a new
 * session, because somebody else may have the token of the present one, which ends as soon as the new one is used. With
 * `forgetsKeys`, the others also put away the account's keys.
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
  // Nobody else can have a session that has begun with this request.
  const isNew = !database.one("SELECT 1 FROM session_token WHERE device = ? AND used", device);
  if (session.device === device && !isNew) {
    beginSession(database, session, now);
    database.run("UPDATE device SET revokes = ? WHERE id = ?", account, session.device);
  }
  return others + (alsoHere ? 1 : 0);
}

/** Ends what could still sign in to an account: mailed codes and links, approvals, and codes for other devices. */
export function endOpenWaysIn(database: Database, account: number): void {
  database.run(
    "UPDATE email_login SET used = 1 WHERE account = ? OR email = (SELECT email FROM account WHERE id = ?)",
    account,
    account,
  );
  database.run("DELETE FROM approval WHERE account = ?", account);
  database.run("DELETE FROM device_code WHERE account = ?", account);
}

/**
 * Signs an account out in every session but one. Those that are left without an account end, unless they still have to tell their device
 * to forget its keys: then they reach nothing.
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
  endOpenWaysIn(database, account);
  database.run("DELETE FROM waiting_sign_in WHERE account = ? AND device <> ?", account, kept);
  if (forgetsKeys) {
    // Also where the time of the sign-in has run out: that leaves the keys.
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
     UNION ALL SELECT 1 FROM waiting_sign_in WHERE device = ? AND ${STILL_WAITS}`,
    device,
    now,
    device,
    now,
  );
  return row !== undefined;
}

/** Whether the device is to have its session again after its browser has ended. */
export function isRemembered(database: Database, device: number): boolean {
  // Accounts that were signed out count only while there is no other: those who sign in after them may not want to stay.
  const row = database.one<{ stays: number }>(
    "SELECT max(until IS NULL) AS stays FROM signed_in WHERE device = ? GROUP BY signed_out ORDER BY signed_out LIMIT 1",
    device,
  );
  return row?.stays === 1;
}

/**
 * A number for the request's device, if the account of this address is or was signed in there; 0 for a strange one. Attempts
 * count apart on each known device, so that no stranger keeps the owner out. The number stays from session to session.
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

/** Whether somebody has ended the account's sign-in on this device from another one. */
export function isEndedElsewhere(database: Database, { device }: Session, accountHash: string): boolean {
  const row = database.one(
    `SELECT 1 FROM signed_in JOIN account ON account.id = account
     WHERE device = ? AND hash = ? AND signed_out = ${ENDED_ELSEWHERE}`,
    device,
    accountHash,
  );
  return row !== undefined;
}

/** Forgets sessions whose every token has run out. */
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
