/**
 * Codes and links sent by e-mail: for signing in, for completing a sign-in with a password, and for setting a new
 * password. This file defines how many e-mails an address can get, and how long codes and links are valid.
 */
import { randomInt } from "node:crypto";
import { EMAIL_LOGIN_FAILURES, type EmailLoginRefusal } from "../../shared/protocol/index.ts";
import { knownDevice } from "../access/index.ts";
import type { Call, Mail } from "../call/index.ts";

const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;

export const CODE_LIFE = 15 * MINUTE;
/** After this many wrong codes, a request accepts no more. */
export const MAX_WRONG_CODES = 5;
/**
 * How many mails are sent to an address for one network, or for a device that the account knows: one within the shorter
 * time, and a few within the longer one. Requests from elsewhere are counted separately, so they can't lock out the
 * owner.
 */
export const MAIL_LIMITS = [
  { mails: 1, within: MINUTE },
  { mails: 5, within: HOUR },
];
/**
 * The number of e-mails per hour from all networks, so that someone with many of them can't flood a mailbox or keep
 * guessing codes
 */
export const STRANGERS_MAILS = 20;

/** Each kind of e-mail has its own limit. */
export type MailPurpose = "login" | "code" | "recovery";

/** What is stored about an e-mail. Secrets are stored as hashes; "" matches none. */
export interface MailedCode {
  purpose: MailPurpose;
  email: string;
  /** Identifies it: random or a hash */
  request: string;
  code?: string;
  link?: string;
  /** The account and the device of the sign-in that the code completes */
  account?: number;
  waiting?: number;
}

/** Six digits */
export function newCode(): string {
  return String(randomInt(1_000_000)).padStart(6, "0");
}

export function mailRefusal(reason: keyof typeof EMAIL_LOGIN_FAILURES, retryAfter?: number): EmailLoginRefusal {
  const failure = EMAIL_LOGIN_FAILURES[reason];
  return { success: "false", failure, ...(retryAfter !== undefined && { retry_after: retryAfter }) };
}

/** How long the address has to wait for its next e-mail from there, in seconds; 0 if one can be sent now */
export function secondsToWait(
  { database, now, network, session }: Call,
  { email, purpose }: Pick<MailedCode, "email" | "purpose">,
): number {
  const device = knownDevice(database, session, email);
  const sent = database.all<{ sent: number; network: string }>(
    "SELECT sent, network FROM email_login WHERE email = ? AND purpose = ? AND device = ? AND sent > ? ORDER BY sent DESC",
    email,
    purpose,
    device,
    now - HOUR,
  );
  const own = device ? sent : sent.filter((mail) => mail.network === network);
  const ends = MAIL_LIMITS.map(({ mails, within }) => (own[mails - 1]?.sent ?? 0) + within);
  ends.push((sent[STRANGERS_MAILS - 1]?.sent ?? 0) + HOUR);
  return Math.max(0, Math.ceil((Math.max(...ends) - now) / 1000));
}

/** Sends a mail and stores its code and link, if the address may receive one now. Returns the refusal if it may not. */
export function sendCode(call: Call, mailed: MailedCode, mail: Mail): EmailLoginRefusal | undefined {
  const { database, network, now, outbox, session } = call;
  const { account = null, code = "", email, link = "", purpose, request, waiting = 0 } = mailed;
  const wait = database.transaction(() => {
    const seconds = secondsToWait(call, mailed);
    if (seconds) return seconds;
    database.run("DELETE FROM email_login WHERE sent <= ?", now - HOUR);
    database.run(
      `INSERT INTO email_login (request, purpose, email, code, link, sent, device, network, account, waiting)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      request,
      purpose,
      email,
      code,
      link,
      now,
      knownDevice(database, session, email),
      network,
      account,
      waiting,
    );
    return 0;
  });
  if (wait) return mailRefusal("throttled", wait);
  try {
    outbox.send(mail);
    return undefined;
  } catch (error) {
    console.error("A mail could not be sent.", error);
    database.run("DELETE FROM email_login WHERE request = ?", request);
    return mailRefusal("notSent");
  }
}

/** The page shows the same for every address. Only the owner of the address learns that there is no account. */
export function noAccountMail(to: string): Mail {
  return {
    to,
    subject: "There is no Dovenix account with this address",
    text: "Somebody tried to log in to Dovenix with this e-mail address, but there is no account for it. If it was you, try another address or create an account. Otherwise, you can ignore this e-mail.",
  };
}

/** Call this when a code or link sent to the account's address has been used. */
export function confirmAddress({ database }: Call, account: number): void {
  database.run("UPDATE account SET email_confirmed = 1 WHERE id = ?", account);
}
