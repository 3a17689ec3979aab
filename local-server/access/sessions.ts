/**
 * Sessions: a device has one, and with it reaches every account that is signed in there. Its token is random and stored
 * as a digest only, and a newer one takes its place from time to time.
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
    // Only now is it certain that the device has it: had the answer been lost, the old one would still be in use.
    database.transaction(() => {
      database.run("UPDATE session_token SET used = 1 WHERE digest = ?", digest);
      database.run(
        "UPDATE session_token SET replaced = ? WHERE device = ? AND created < ? AND replaced IS NULL",
        now,
        row.device,
        row.created,
      );
    });
  }
  const due = row.replaced === null && now >= row.created + TOKEN_RENEWAL;
  return { device: row.device, newToken: due ? renewToken(database, row.device, now) : "" };
}

/** A new token for the device, or "" when one is on its way in the answer to another request. */
function renewToken(database: Database, device: number, now: number): string {
  return database.transaction(() => {
    const underWay = database.one(
      "SELECT 1 FROM session_token WHERE device = ? AND created > ?",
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
  if (session.device) return;
  session.device = database.run("INSERT INTO device (created) VALUES (?)", now).id;
  session.newToken = issueToken(database, session.device, now);
}

/** Signs an account in on the session's device. */
export function signIn(database: Database, session: Session, account: number, stays: boolean, now: number): void {
  if (!session.device) ensureDevice(database, session, now);
  else if (stays && !session.newToken && !isRemembered(database, session.device)) {
    // A browser forgets the cookie that it has when it ends.
    session.newToken = issueToken(database, session.device, now);
  }
  database.run(
    `INSERT INTO signed_in (device, account, since, until) VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET until = excluded.until`,
    session.device,
    account,
    now,
    stays ? null : now + SHORT_SIGN_IN,
  );
}

/** Signs an account out on the session's device. With the last account the session ends. */
export function signOut(database: Database, session: Session, account: number, now: number): void {
  database.run("DELETE FROM signed_in WHERE device = ? AND account = ?", session.device, account);
  const remaining = database.one(
    "SELECT 1 FROM signed_in WHERE device = ? AND (until IS NULL OR until > ?)",
    session.device,
    now,
  );
  if (remaining) return;
  database.run("DELETE FROM device WHERE id = ?", session.device);
  Object.assign(session, { device: 0, newToken: "" } satisfies Session);
}

/** Whether any account is to stay signed in on the device. */
export function isRemembered(database: Database, device: number): boolean {
  return database.one("SELECT 1 FROM signed_in WHERE device = ? AND until IS NULL", device) !== undefined;
}

/** Forgets devices whose every token has run out. */
export function forgetOldDevices(database: Database, now: number): void {
  database.run(
    `DELETE FROM device
     WHERE NOT EXISTS (SELECT 1 FROM session_token AS token WHERE token.device = device.id AND token.created > ?)`,
    now - TOKEN_LIFE,
  );
}
