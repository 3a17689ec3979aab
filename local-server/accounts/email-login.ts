/** Signing in without a password: with a typed code or an opened link, both from the same e-mail */
import { randomBytes } from "node:crypto";
import { type Account, accountByEmail, digestOf, knownDevice, matchesDigest } from "../access/index.ts";
import { type Call, type Handlers, type Mail, malformed } from "../call/index.ts";
import {
  CODE_LIFE,
  confirmAddress,
  MAX_WRONG_CODES,
  mailRefusal,
  newCode,
  noAccountMail,
  secondsToWait,
  sendCode,
} from "./mailed-codes.ts";
import { isEmailAddress } from "./own-data.ts";
import { signInAccount } from "./sign-in.ts";

const REQUEST = /^[\w-]{43}$/;

interface EmailLogin {
  email: string;
  code: string;
  link: string;
  wrong_codes: number;
}

/**
 * Anyone may have registered with an address that was never confirmed. Its owner must learn that before storing the
 * first bookmark in an account that another person can read.
 */
function strangersWarning({ database, session }: Call, { created, email, email_confirmed }: Account): string {
  if (email_confirmed || knownDevice(database, session, email)) return "";
  const day = new Date(created).toLocaleDateString("en", { dateStyle: "long", timeZone: "UTC" });
  return `\n\nThis account was created on ${day}. If that wasn't you, somebody else may be logged in to it: choose "Forgot your password?" and set a new one. That logs everyone else out.`;
}

function loginMail(to: string, code: string, link: string, warning: string): Mail {
  return {
    to,
    subject: `${code} is your Dovenix code`,
    text: `Enter this code where you asked for it:\n\n${code}\n\nOr open this link to log in there:\n\n${link}\n\nYou can use one of them, once, within 15 minutes. If you didn't ask for this e-mail, you can ignore it: nobody can log in without it.${warning}`,
  };
}

export const emailLoginProcedures = {
  email_login_send({ email: typed, request }, call) {
    const { database } = call;
    const email = typed.trim();
    if (!REQUEST.test(request)) throw malformed();
    if (!isEmailAddress(email)) return mailRefusal("invalidAddress");

    if (database.one("SELECT 1 FROM email_login WHERE request = ?", request)) throw malformed();

    const account = accountByEmail(database, email);
    const code = newCode();
    const link = randomBytes(32).toString("base64url");
    const address = `${call.address}/email-login#${request}.${link}`;
    const secrets = account && { code: digestOf(request + code), link: digestOf(link) };
    const mailed = { purpose: "login", email, request, ...secrets } as const;
    const mail = account
      ? loginMail(account.email, code, address, strangersWarning(call, account))
      : noAccountMail(email);
    const refused = sendCode(call, mailed, mail);
    if (refused) return refused;
    return { success: "true", resend_in: secondsToWait(call, mailed) };
  },

  email_login_verify({ request, code = "", link, stayLoggedIn }, call) {
    const { database, now } = call;
    return database.transaction(() => {
      const login = database.one<EmailLogin>(
        "SELECT email, code, link, wrong_codes FROM email_login WHERE request = ? AND purpose = 'login' AND sent > ? AND NOT used",
        request,
        now - CODE_LIFE,
      );
      if (!login) return mailRefusal("invalidCode");
      const isRight =
        link === undefined
          ? login.wrong_codes < MAX_WRONG_CODES && matchesDigest(request + code, login.code)
          : matchesDigest(link, login.link);
      const account = isRight && accountByEmail(database, login.email);
      if (!account) {
        const counted = link === undefined ? 1 : 0;
        database.run("UPDATE email_login SET wrong_codes = wrong_codes + ? WHERE request = ?", counted, request);
        return mailRefusal("invalidCode");
      }
      database.run("UPDATE email_login SET used = 1 WHERE request = ?", request);
      confirmAddress(call, account.id);
      return signInAccount(call, account, stayLoggedIn);
    });
  },
} satisfies Partial<Handlers>;
