/** Setting a new password after forgetting the old one, with a link sent by e-mail */
import { randomInt } from "node:crypto";
import { RECOVERY_PATHS, type SignInRefusal } from "../../shared/protocol/index.ts";
import { type Account, accountByEmail, accountById, digestOf, revokeSignIns } from "../access/index.ts";
import type { Call, Handlers, Mail } from "../call/index.ts";
import { readSetting } from "../settings/index.ts";
import { confirmAddress, HOUR, mailRefusal, noAccountMail, sendCode } from "./mailed-codes.ts";
import { isEmailAddress, passwordError } from "./own-data.ts";
import { signedInAnswer, signInAccount } from "./sign-in.ts";

export const RECOVERY_LIFE = HOUR;

const SECRET_LETTERS = "abcdefghijklmnopqrstuvwxyz0123456789";
const SECRET_LENGTH = 30;

function newSecret(): string {
  return Array.from({ length: SECRET_LENGTH }, () => SECRET_LETTERS[randomInt(SECRET_LETTERS.length)]).join("");
}

/** Returns the procedure for an address. */
export function recoveryProcedureAt(path: string): "recovery_send" | "recover" | undefined {
  if (path === RECOVERY_PATHS.request) return "recovery_send";
  return path.startsWith(RECOVERY_PATHS.recover) ? "recover" : undefined;
}

function recoveryMail(to: string, link: string): Mail {
  return {
    to,
    subject: "Set a new password for Dovenix",
    text: `Open this link to set a new password for your account:\n\n${link}\n\nIt works once and expires after an hour. Setting a new password logs you out everywhere else. If you didn't ask for this e-mail, you can ignore it: your password stays the same.`,
  };
}

interface Link {
  account: Account;
  request: string;
  isUsed: boolean;
}

/** The link whose address was called, unless it has expired */
function findLink({ database, now, path }: Call): Link | undefined {
  const request = digestOf(path.slice(RECOVERY_PATHS.recover.length).replace(/\/$/, ""));
  const row = database.one<{ account: number; used: number }>(
    "SELECT account, used FROM email_login WHERE request = ? AND purpose = 'recovery' AND account NOTNULL AND sent > ?",
    request,
    now - RECOVERY_LIFE,
  );
  return row && { request, account: accountById(database, row.account)!, isUsed: row.used === 1 };
}

const isStrong = ({ database }: Call, { id }: Account) => readSetting(database, id, "strongPassword") === 1;

const CLOSED = { success: "true", valid: 0 } as const;

export const recoveryProcedures = {
  recovery_send({ email: typed }, call) {
    const email = typed.trim();
    if (!isEmailAddress(email)) return mailRefusal("invalidAddress");
    const account = accountByEmail(call.database, email);
    const secret = newSecret();
    const mail = account
      ? recoveryMail(account.email, call.address + RECOVERY_PATHS.recover + secret)
      : noAccountMail(email);
    const mailed = { purpose: "recovery", email, request: digestOf(secret), account: account?.id } as const;
    return sendCode(call, mailed, mail) ?? { success: "true" };
  },

  async recover({ change_password, pass = "", stayLoggedIn }, call) {
    const link = findLink(call);
    if (!link || link.isUsed) return { ...CLOSED, ...(link && { used: 1 }) };
    const { database, now, passwords, session } = call;
    const { email } = link.account;
    const strong = isStrong(call, link.account);
    if (!change_password) return { success: "true", valid: 1, email, ...(strong && { strong: 1 }) };
    const message = passwordError(pass, strong);
    if (message) return { success: "false", failure: "pass", message } satisfies SignInRefusal;
    const password = await passwords.hash(pass);
    return database.transaction(() => {
      // Another request may have used it while the password was being hashed.
      const latest = findLink(call);
      if (!latest || latest.isUsed) return CLOSED;
      const { account } = latest;
      database.run("UPDATE account SET password = ? WHERE id = ?", password, account.id);
      confirmAddress(call, account.id);
      signInAccount(call, account, stayLoggedIn);
      // The old password may have been used to sign in elsewhere. This also invalidates all mailed links, including
      // this one.
      revokeSignIns(database, session, account.id, false, now);
      return { ...signedInAnswer(call, account), valid: 1 };
    });
  },
} satisfies Partial<Handlers>;
