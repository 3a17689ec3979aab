/**
 * Codes and links that are mailed: those that sign in by themselves, those that complete a login by password, and those that set a
 * new password. Here stands how many mails an address gets, and for how long what they bring counts.
 */
import { randomInt } from "node:crypto";
import { EMAIL_LOGIN_FAILURES, type EmailLoginRefusal } from "../../shared/protocol/index.ts";
import { knownDevice } from "../access/index.ts";
import type { Call, Mail } from "../call/index.ts";

const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;

export const CODE_LIFE = 15 * MINUTE;
/** After so many wrong ones, a request takes no code any more. */
export const WRONG_CODES = 5;
/**
 * How many mails one address gets from one network, or from a device that it knows: one in the shorter time, and so many in the
 * longer one. Whoever asks elsewhere keeps nobody out.
 */
export const MAIL_LIMITS = [
  { mails: 1, within: MINUTE },
  { mails: 5, within: HOUR },
];
/** How many it gets in an hour from all networks, so that nobody who has many fills a mailbox, or guesses codes for long. */
export const STRANGERS_MAILS = 20;

/** One kind of mail doesn't keep another one back. */
export type MailPurpose = "login" | "code" | "recovery";

/** What is stored of a mail: its secrets as digests, of which "" matches none. */
export interface MailedCode {
  purpose: MailPurpose;
  email: string;
  /** Names it; random, or a digest. */
  request: string;
  code?: string;
  link?: string;
  /** Whose login by password the code completes, and on which device. */
  account?: number;
  waiting?: number;
}

/** Six digits. */
export function newCode(): string {
  return String(randomInt(1_000_000)).padStart(6, "0");
}

export function mailRefusal(reason: keyof typeof EMAIL_LOGIN_FAILURES, retryAfter?: number): EmailLoginRefusal {
  const failure = EMAIL_LOGIN_FAILURES[reason];
  return { success: "false", failure, ...(retryAfter !== undefined && { retry_after: retryAfter }) };
}

/** How long the address has to wait for its next mail from there, in seconds; 0 when it may have one now. */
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

/** Sends a mail and stores what it brings, if the address may have one now. Answers why not, or nothing. */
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

/** The page answers the same for every address. Only its owner learns that there is no account. */
export function noAccountMail(to: string): Mail {
  return {
    to,
    subject: "There is no Dovenix account with this address",
    text: "Somebody wanted to get into Dovenix with this e-mail address, but it has no account. If it was you, try another address, or register. Otherwise ignore this mail.",
  };
}

/** Somebody has used what was mailed to the account's address. */
export function confirmAddress({ database }: Call, account: number): void {
  database.run("UPDATE account SET email_confirmed = 1 WHERE id = ?", account);
}
