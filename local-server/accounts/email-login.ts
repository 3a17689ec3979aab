/** Signing in without a password: by a code that is typed, or a link that is opened, both from one mail. */
import { randomBytes, randomInt } from "node:crypto";
import { EMAIL_LOGIN_FAILURES, type EmailLoginRefusal } from "../../shared/protocol/index.ts";
import { accountByEmail, digestOf, hasDigest, knownDevice } from "../access/index.ts";
import { type Call, type Handlers, type Mail, malformed } from "../call/index.ts";
import { isEmailAddress } from "./own-data.ts";
import { signInAccount } from "./sign-in.ts";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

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

const REQUEST = /^[\w-]{43}$/;

interface EmailLogin {
  email: string;
  code: string;
  link: string;
  wrong_codes: number;
}

function refusal(reason: keyof typeof EMAIL_LOGIN_FAILURES, retryAfter?: number): EmailLoginRefusal {
  const failure = EMAIL_LOGIN_FAILURES[reason];
  return { success: "false", failure, ...(retryAfter !== undefined && { retry_after: retryAfter }) };
}

/** How long the address has to wait for its next mail from there, in seconds; 0 when it may have one now. */
function secondsToWait({ database, now, network, session }: Call, email: string): number {
  const device = knownDevice(database, session, email);
  const sent = database.all<{ sent: number; network: string }>(
    "SELECT sent, network FROM email_login WHERE email = ? AND device = ? AND sent > ? ORDER BY sent DESC",
    email,
    device,
    now - HOUR,
  );
  const own = device ? sent : sent.filter((mail) => mail.network === network);
  const ends = MAIL_LIMITS.map(({ mails, within }) => (own[mails - 1]?.sent ?? 0) + within);
  ends.push((sent[STRANGERS_MAILS - 1]?.sent ?? 0) + HOUR);
  return Math.max(0, Math.ceil((Math.max(...ends) - now) / 1000));
}

function loginMail(to: string, code: string, link: string): Mail {
  return {
    to,
    subject: `${code} is your Dovenix code`,
    text: `Type this code where you asked for it:\n\n${code}\n\nOr open this link to sign in there:\n\n${link}\n\nEither works once, for 15 minutes. If you didn't ask for this mail, ignore it: nobody gets in without it.`,
  };
}

/** The page answers the same for every address. Only its owner learns that there is no account. */
function noAccountMail(to: string): Mail {
  return {
    to,
    subject: "There is no Dovenix account with this address",
    text: "Somebody wanted to sign in to Dovenix with this e-mail address, but it has no account. If it was you, try another address, or register. Otherwise ignore this mail.",
  };
}

export const emailLoginProcedures = {
  email_login_send({ email: typed, request }, call) {
    const { database, now } = call;
    const email = typed.trim();
    if (!REQUEST.test(request)) throw malformed();
    if (!isEmailAddress(email)) return refusal("invalidAddress");

    const account = accountByEmail(database, email);
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    const link = randomBytes(32).toString("base64url");
    const wait = database.transaction(() => {
      const seconds = secondsToWait(call, email);
      if (seconds) return seconds;
      database.run("DELETE FROM email_login WHERE sent <= ?", now - HOUR);
      if (database.one("SELECT 1 FROM email_login WHERE request = ?", request)) throw malformed();
      database.run(
        "INSERT INTO email_login (request, email, code, link, sent, device, network) VALUES (?, ?, ?, ?, ?, ?, ?)",
        request,
        email,
        account ? digestOf(request + code) : "",
        account ? digestOf(link) : "",
        now,
        knownDevice(database, call.session, email),
        call.network,
      );
      return 0;
    });
    if (wait) return refusal("throttled", wait);
    try {
      const address = `${call.address}/email-login#${request}.${link}`;
      call.outbox.send(account ? loginMail(account.email, code, address) : noAccountMail(email));
    } catch (error) {
      console.error("A mail could not be sent.", error);
      database.run("DELETE FROM email_login WHERE request = ?", request);
      return refusal("notSent");
    }
    return { success: "true", resend_in: secondsToWait(call, email) };
  },

  email_login_verify({ request, code = "", link, stayLoggedIn }, call) {
    const { database, now } = call;
    return database.transaction(() => {
      const login = database.one<EmailLogin>(
        "SELECT email, code, link, wrong_codes FROM email_login WHERE request = ? AND sent > ? AND NOT used",
        request,
        now - CODE_LIFE,
      );
      if (!login) return refusal("invalidCode");
      const isRight =
        link === undefined
          ? login.wrong_codes < WRONG_CODES && hasDigest(request + code, login.code)
          : hasDigest(link, login.link);
      const account = isRight && accountByEmail(database, login.email);
      if (!account) {
        const counted = link === undefined ? 1 : 0;
        database.run("UPDATE email_login SET wrong_codes = wrong_codes + ? WHERE request = ?", counted, request);
        return refusal("invalidCode");
      }
      database.run("UPDATE email_login SET used = 1 WHERE request = ?", request);
      return signInAccount(call, account, stayLoggedIn);
    });
  },
} satisfies Partial<Handlers>;
