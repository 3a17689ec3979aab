/** The code that completes a sign-in with a password, for accounts that require one */
import { randomBytes } from "node:crypto";
import { LOGIN_CODE_FAILURES, type LoginCodeAnswer } from "../../shared/protocol/index.ts";
import {
  type Account,
  accountByEmail,
  accountHashOf,
  digestOf,
  knownDevice,
  matchesDigest,
  signedInAccounts,
  waitingAccounts,
} from "../access/index.ts";
import type { Call, Handlers, Mail } from "../call/index.ts";
import { beginChange } from "../write/index.ts";
import { saveOwnData } from "./account.ts";
import { CODE_LIFE, confirmAddress, MAX_WRONG_CODES, newCode, sendCode } from "./mailed-codes.ts";
import { isEmailAddress } from "./own-data.ts";
import { signedInAnswer, signInAccount } from "./sign-in.ts";

interface LoginCode {
  request: string;
  email: string;
  code: string;
  sent: number;
}

function codeMail(to: string, code: string): Mail {
  return {
    to,
    subject: `${code} is your Dovenix code`,
    text: `Somebody has entered the password of your account. To complete the login, enter this code there:\n\n${code}\n\nIt works once and expires after 15 minutes. If it wasn't you, don't share the code with anyone, and change your password: somebody else knows it.`,
  };
}

/** The account whose endpoint was called, if it is signed in here or waiting for its code */
function calledAccount(call: Call): { account?: Account; waits: boolean } {
  const hash = accountHashOf(call.path);
  const isCalled = (account: Account) => account.hash === hash;
  const waiting = waitingAccounts(call).find(isCalled);
  return { account: waiting ?? signedInAccounts(call).find(isCalled), waits: waiting !== undefined };
}

/** Identifies the device on which the account is waiting, whoever else signs in there. */
function waitingDevice({ database, session }: Call): number {
  return database.one<{ first: number }>("SELECT first FROM device WHERE id = ?", session.device)!.first;
}

/** The code that is currently valid */
function openCode(call: Call, account: Account): LoginCode | undefined {
  return call.database.one<LoginCode>(
    `SELECT request, email, code, sent FROM email_login
     WHERE account = ? AND waiting = ? AND purpose = 'code' AND sent > ? AND wrong_codes < ? AND NOT used
     ORDER BY sent DESC LIMIT 1`,
    account.id,
    waitingDevice(call),
    call.now - CODE_LIFE,
    MAX_WRONG_CODES,
  );
}

function refusal(reason: keyof typeof LOGIN_CODE_FAILURES): LoginCodeAnswer {
  return { success: "false", failure: LOGIN_CODE_FAILURES[reason] };
}

/**
 * Whether the code may only be sent to the account's own address. Otherwise somebody who only knows the password could
 * enter their own.
 */
function isAddressFixed({ database, session }: Call, { email, email_confirmed }: Account): boolean {
  return email_confirmed === 1 || !knownDevice(database, session, email);
}

/** Why the code can't be sent to this address, which isn't the account's */
function addressError(call: Call, account: Account, email: string): LoginCodeAnswer | undefined {
  const { database } = call;
  if (!isEmailAddress(email)) return refusal("invalidAddress");
  if (isAddressFixed(call, account)) return refusal("otherAddress");
  return accountByEmail(database, email) && refusal("takenAddress");
}

export const loginCodeProcedures = {
  login_code_send({ email: typed = "", resend }, call) {
    const { account, waits } = calledAccount(call);
    if (!account) return { success: "false", redirect_to_login: "true" };
    if (!waits) return { success: "true", signed_in: "true" };
    const email = typed.trim() || account.email;
    const isOther = email.toLowerCase() !== account.email.toLowerCase();
    const fault = isOther ? addressError(call, account, email) : undefined;
    if (fault) return fault;

    const fixed = isAddressFixed(call, account) && ({ address_fixed: "true" } as const);
    const earlier = openCode(call, account);
    if (earlier && !resend) return { success: "true", sent: Math.floor(earlier.sent / 1000), ...fixed };
    const request = randomBytes(32).toString("base64url");
    const code = newCode();
    const mailed = { purpose: "code", email, request, code: digestOf(request + code), account: account.id } as const;
    const refused = sendCode(call, { ...mailed, waiting: waitingDevice(call) }, codeMail(email, code));
    return { ...(refused ?? { success: "true", sent: Math.floor(call.now / 1000) }), ...fixed };
  },

  login_code_verify({ otp }, call) {
    const { database, now, session } = call;
    return database.transaction(() => {
      const { account, waits } = calledAccount(call);
      if (!account) return { success: "false", redirect_to_login: "true" };
      if (!waits) return { ...signedInAnswer(call, account), validation: "success" };
      const sent = openCode(call, account);
      if (!sent) return { success: "false", validation: "expired" };
      if (!matchesDigest(sent.request + otp.trim(), sent.code)) {
        database.run("UPDATE email_login SET wrong_codes = wrong_codes + 1 WHERE request = ?", sent.request);
        return { success: "false", validation: openCode(call, account) ? "wrong" : "expired" };
      }
      database.run("UPDATE email_login SET used = 1 WHERE request = ?", sent.request);
      const isTaken =
        sent.email !== account.email && (accountByEmail(database, sent.email)?.id ?? account.id) !== account.id;
      if (isTaken) return { success: "false", validation: "expired" };
      saveOwnData(beginChange(database, account, now), { email: sent.email });
      confirmAddress(call, account.id);
      const { stays } = database.one<{ stays: number }>(
        "SELECT stays FROM waiting_sign_in WHERE device = ? AND account = ?",
        session.device,
        account.id,
      )!;
      return { ...signInAccount(call, { ...account, email: sent.email }, stays === 1), validation: "success" };
    });
  },
} satisfies Partial<Handlers>;
