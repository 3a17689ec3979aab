/** Registering, signing in and out, and other requests of a device about its accounts */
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
  awaitCode,
  checkAccountPassword,
  createAccount,
  refusalWithoutPassword,
  revokeSignIns,
  signedInAccounts,
  signIn,
  signOut,
  waitingAccounts,
} from "../access/index.ts";
import type { AccountCall, Call, Handlers } from "../call/index.ts";
import { presetSetting, readSetting } from "../settings/index.ts";
import { emailError, emailTakenMessage, nameError, passwordError } from "./own-data.ts";

const WAITS = { confirm_email: "true" } as const;

/** The token of a new session for the answer. Pages that can't store it securely get a cookie instead. */
export function tokenForAnswer({ native, session }: Call): string {
  return native ? session.newToken : "";
}

/** Signs the account in on the request's device. All ways of signing in end here, within their transaction. */
export function signInAccount(call: Call, account: Account, stayLoggedIn = true): SignedInAnswer {
  signIn(call.database, call.session, account.id, stayLoggedIn, call.now);
  return signedInAnswer(call, account);
}

export function signedInAnswer(call: Call, { email, hash, icon, name }: Account): SignedInAnswer {
  return { success: "true", token: tokenForAnswer(call), hash, name, email, icon };
}

/**
 * The same for a user who has only proved that they know the password. If the account requires a code, the sign-in
 * waits for that, unless the account is already signed in here.
 */
export function signInByPassword(call: Call, account: Account, stayLoggedIn = true): SignedInAnswer {
  const { database, now, session } = call;
  const isOpen = signedInAccounts(call).some(({ id }) => id === account.id);
  if (isOpen || !readSetting(database, account.id, "twoFactor")) return signInAccount(call, account, stayLoggedIn);
  awaitCode(database, session, account.id, stayLoggedIn, now);
  return { ...signedInAnswer(call, account), ...WAITS };
}

/** The accounts that can be selected on the device */
function accountsHere(call: Call): Account[] {
  return [...signedInAccounts(call), ...waitingAccounts(call)];
}

/** The errors in a registration, with a message for each invalid field; undefined if it is valid */
function registrationErrors(name: string, email: string, pass: string): FormRefusal | undefined {
  const found = { name: nameError(name), email: emailError(email), pass: passwordError(pass) };
  const faults: FormRefusal = Object.fromEntries(Object.entries(found).filter(([, fault]) => fault));
  return Object.keys(faults).length ? { success: "false", ...faults } : undefined;
}

async function revoke(call: AccountCall, pass: string, alsoHere: boolean): Promise<RevokedAnswer | PasswordRefusal> {
  const refusal = await refusalWithoutPassword(call, pass);
  if (refusal) return refusal;
  const { database, now, session } = call;
  return database.transaction(() => {
    // The session may have ended while the password was being checked.
    const { account } = call.recheckRights();
    return { success: "true", revoked_count: revokeSignIns(database, session, account.id, alsoHere, now, true) };
  });
}

export const signInProcedures = {
  async register({ newsletter, pass, stay_logged_in, ...texts }, call) {
    const name = texts.name.trim();
    const email = texts.email.trim();
    const faults = registrationErrors(name, email, pass);
    if (faults) return faults;
    const password = await call.passwords.hash(pass);
    return call.database.transaction(() => {
      if (accountByEmail(call.database, email)) {
        return { success: "false", email: emailTakenMessage() };
      }
      const row = { name, email, password, newsletter: newsletter ? 1 : 0 };
      const account = createAccount(call.database, row, call.now);
      presetSetting(call.database, account.id, "onboarded", 0, call.now);
      return signInAccount(call, account, stay_logged_in);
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
        pass: "[[Too many attempts with this e-mail address. Wait 15 minutes, or log in with a code by e-mail. =utm4k8]]",
      };
    }
    // The same answer as for an unknown address, so that it doesn't reveal who has an account
    if (verdict === "wrong" || !account) {
      return { success: "false", pass: "[[The e-mail address or password is wrong. =upw7j4]]" };
    }
    return call.database.transaction(() => signInByPassword(call, account, stay_logged_in));
  },

  logout(_fields, call) {
    const account = accountsHere(call).find(({ hash }) => hash === accountHashOf(call.path));
    if (account) call.database.transaction(() => signOut(call.database, call.session, account.id, call.now));
    return { success: "true", token: tokenForAnswer(call) };
  },

  revoke_other_tokens: ({ pass }, call) => revoke(call, pass, false),
  revoke_all_tokens: ({ pass }, call) => revoke(call, pass, true),

  accounts_get(_fields, call) {
    const describe = ({ name, email, icon }: Account) => ({ name, email, icon });
    const waiting = waitingAccounts(call).map((account) => ({ ...describe(account), ...WAITS }));
    return { success: "true", users: [...signedInAccounts(call).map(describe), ...waiting] };
  },

  account_switch(fields, call) {
    const waits = (account: Account) => waitingAccounts(call).some(({ id }) => id === account.id);
    const account = accountsHere(call).find(({ email }) => email === fields.email);
    if (!account) {
      return {
        success: "false",
        failure: ACCOUNT_SIGNED_OUT,
        message: "[[This account is no longer logged in on this device. Log in again to open it. =uso1r9]]",
      };
    }
    return { success: "true", hash: account.hash, ...(waits(account) && WAITS) };
  },
} satisfies Partial<Handlers>;
