/** Registration, login and logout, and what else a device asks of its accounts. */
import {
  ACCOUNT_SIGNED_OUT,
  type FormRefusal,
  type PasswordRefusal,
  type RevokedAnswer,
  type SignedInAnswer,
} from "../../shared/protocol/index.ts";
import {
  type Account,
  accountByEmail,
  accountHashOf,
  checkAccountPassword,
  createAccount,
  refusalWithoutPassword,
  revokeSignIns,
  signedInAccounts,
  signIn,
  signOut,
} from "../access/index.ts";
import type { AccountCall, Call, Handlers } from "../call/index.ts";
import { emailFault, emailTaken, nameFault, passwordFault } from "./own-data.ts";

/** What pages find of a new session in an answer: those that can't protect it get a cookie. */
function handedToken({ native, session }: Call): string {
  return native ? session.newToken : "";
}

/** Signs the account in on the request's device. Every way to sign in ends here, within its transaction. */
export function signInAccount(call: Call, account: Account, stayLoggedIn = true): SignedInAnswer {
  signIn(call.database, call.session, account.id, stayLoggedIn, call.now);
  call.database.run("UPDATE account SET login_count = login_count + 1 WHERE id = ?", account.id);
  const { hash, name, email, icon } = account;
  return { success: "true", token: handedToken(call), hash, name, email, icon };
}

/** What is wrong with a registration, one message for each faulty field; nothing when it is sound. */
function registrationFaults(name: string, email: string, pass: string): FormRefusal | undefined {
  const found = { name: nameFault(name), email: emailFault(email), pass: passwordFault(pass) };
  const faults: FormRefusal = Object.fromEntries(Object.entries(found).filter(([, fault]) => fault));
  return Object.keys(faults).length ? { success: "false", ...faults } : undefined;
}

async function revoke(call: AccountCall, pass: string, alsoHere: boolean): Promise<RevokedAnswer | PasswordRefusal> {
  const refusal = await refusalWithoutPassword(call, pass);
  if (refusal) return refusal;
  const { database, now, session } = call;
  return database.transaction(() => {
    // The check takes a while, and the sign-in may have ended meanwhile.
    const { account } = call.enterAgain();
    return { success: "true", revoked_count: revokeSignIns(database, session, account.id, alsoHere, now) };
  });
}

export const signInProcedures = {
  async register({ newsletter, pass, stay_logged_in, ...texts }, call) {
    const name = texts.name.trim();
    const email = texts.email.trim();
    const faults = registrationFaults(name, email, pass);
    if (faults) return faults;
    const password = await call.passwords.hash(pass);
    return call.database.transaction(() => {
      if (accountByEmail(call.database, email)) {
        return { success: "false", email: emailTaken() };
      }
      const row = { name, email, password, newsletter: newsletter ? 1 : 0 };
      return signInAccount(call, createAccount(call.database, row, call.now), stay_logged_in);
    });
  },

  async login({ pass, stay_logged_in, ...texts }, call) {
    const email = texts.email.trim();
    if (!email) return { success: "false", email: "[[Enter your e-mail address. =uen3q6]]" };
    const account = accountByEmail(call.database, email);
    const verdict = await checkAccountPassword(call, email, pass, account?.password);
    if (verdict === "wait") {
      return {
        success: "false",
        pass: "[[Too many attempts with this e-mail address. Wait a quarter of an hour, or log in with a code by e-mail. =utm4k8]]",
      };
    }
    // The same answer for a wrong address: it doesn't tell who has an account.
    if (verdict === "wrong" || !account) {
      return { success: "false", pass: "[[This password and e-mail address do not belong together. =upw7j4]]" };
    }
    return call.database.transaction(() => signInAccount(call, account, stay_logged_in));
  },

  logout(_fields, call) {
    const account = signedInAccounts(call).find(({ hash }) => hash === accountHashOf(call.path));
    if (account) call.database.transaction(() => signOut(call.database, call.session, account.id, call.now));
    return { success: "true", token: handedToken(call) };
  },

  revoke_other_tokens: ({ pass }, call) => revoke(call, pass, false),
  revoke_all_tokens: ({ pass }, call) => revoke(call, pass, true),

  accounts_get(_fields, call) {
    const users = signedInAccounts(call).map(({ name, email, icon }) => ({ name, email, icon }));
    return { success: "true", users };
  },

  account_switch(fields, call) {
    const account = signedInAccounts(call).find(({ email }) => email === fields.email);
    if (!account) {
      return {
        success: "false",
        failure: ACCOUNT_SIGNED_OUT,
        message: "[[This account is no longer signed in on this device. Sign in again to open it. =uso1r9]]",
      };
    }
    return { success: "true", hash: account.hash };
  },
} satisfies Partial<Handlers>;
