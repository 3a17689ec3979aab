/** Accounts: registration and login, and which of them are signed in on a device. */
import { randomInt } from "node:crypto";
import {
  ACCOUNT_SIGNED_OUT,
  type AccountRow,
  type FormRefusal,
  type SignedInAnswer,
} from "../shared/protocol/index.ts";
import { type Call, type Handlers, Refusal } from "./call.ts";
import type { Database } from "./database.ts";
import { beginLogin, endLogin } from "./login-attempts.ts";
import { signIn, signOut } from "./sessions.ts";

export interface Account extends AccountRow {
  id: number;
  hash: string;
  password: string;
  newsletter: number;
  created: number;
  login_count: number;
  /** "" while the account isn't encrypted. */
  key_check: string;
  /** The generation of the key that seals new items. */
  ete_index: number;
}

const HASH_LETTERS = "abcdefghijklmnopqrstuvwxyz0123456789";
const HASH_LENGTH = 30;

/** The messages below name these figures. */
const NAME_LENGTH = 100;
/** The longest address that mail servers take. */
const EMAIL_LENGTH = 254;
const PASSWORD_LENGTH = { least: 8, most: 1000 };

function newHash(): string {
  return Array.from({ length: HASH_LENGTH }, () => HASH_LETTERS[randomInt(HASH_LETTERS.length)]).join("");
}

/** Whether a text has the form of an e-mail address. */
export function isEmailAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+$/.test(text) && text.length <= EMAIL_LENGTH;
}

export function accountByEmail(database: Database, email: string): Account | undefined {
  return database.one<Account>("SELECT * FROM account WHERE email = ?", email);
}

/** Stores a new account; `password` is hashed. */
export function createAccount(
  database: Database,
  { email, name, password, newsletter }: Pick<Account, "email" | "name" | "password" | "newsletter">,
  now: number,
): Account {
  database.run(
    "INSERT INTO account (hash, email, name, password, newsletter, created, login_count) VALUES (?, ?, ?, ?, ?, ?, 0)",
    newHash(),
    email,
    name,
    password,
    newsletter,
    now,
  );
  return accountByEmail(database, email)!;
}

/** The accounts that are signed in on the request's device, the first one first. */
export function signedInAccounts({ database, session, now }: Pick<Call, "database" | "session" | "now">): Account[] {
  return database.all<Account>(
    `SELECT account.* FROM signed_in JOIN account ON account.id = signed_in.account
     WHERE device = ? AND (until IS NULL OR until > ?) ORDER BY since, account.id`,
    session.device,
    now,
  );
}

/** The account whose endpoint was posted to. Refuses the request when it isn't signed in on this device. */
export function requireAccount(call: Call): Account {
  const account = call.account ?? signedInAccounts(call).find(({ hash }) => hash === call.hash);
  if (!account) throw new Refusal({ redirect_to_login: "true" });
  return account;
}

/** The account to open on the request's device: the one that was open there last, or the only one. */
export function accountToOpen(call: Pick<Call, "database" | "session" | "now">): Account | undefined {
  const accounts = signedInAccounts(call);
  const device = call.database.one<{ opened: number | null }>(
    "SELECT opened FROM device WHERE id = ?",
    call.session.device,
  );
  return accounts.find(({ id }) => id === device?.opened) ?? (accounts.length === 1 ? accounts[0] : undefined);
}

/** Signs the account in on the request's device. Every way to sign in ends here, within its transaction. */
export function signInAccount(call: Call, account: Account, stayLoggedIn: string | undefined): SignedInAnswer {
  signIn(call.database, call.session, account.id, stayLoggedIn !== "0", call.now);
  call.database.run("UPDATE account SET login_count = login_count + 1 WHERE id = ?", account.id);
  const { hash, name, email, icon } = account;
  return { success: "true", token: call.native ? call.session.newToken : "", hash, name, email, icon };
}

/** What is wrong with a registration, one message for each faulty field; nothing when it is sound. */
function registrationFaults(name: string, email: string, pass: string): FormRefusal | undefined {
  const faults: FormRefusal = {};
  if (!name) faults.name = "[[Enter your name. =unm4x1]]";
  else if (name.length > NAME_LENGTH) faults.name = "[[Enter a name of at most 100 characters. =unl8k5]]";
  if (!isEmailAddress(email)) faults.email = "[[Enter a valid e-mail address. =uem2v7]]";
  if (pass.length < PASSWORD_LENGTH.least) {
    faults.pass = "[[Choose a password of at least 8 characters. =upl6s3]]";
  } else if (pass.length > PASSWORD_LENGTH.most) {
    faults.pass = "[[Choose a password of at most 1000 characters. =upm9d2]]";
  }
  return Object.keys(faults).length ? { success: "false", ...faults } : undefined;
}

export const accountProcedures = {
  async register(post, call) {
    const name = post.name?.trim() ?? "";
    const email = post.email?.trim() ?? "";
    const faults = registrationFaults(name, email, post.pass ?? "");
    if (faults) return faults;
    const password = await call.passwords.hash(post.pass ?? "");
    return call.database.transaction(() => {
      if (accountByEmail(call.database, email)) {
        return { success: "false", email: "[[There is an account with this e-mail address already. =uex5t8]]" };
      }
      const newsletter = post.newsletter === "1" ? 1 : 0;
      const account = createAccount(call.database, { name, email, password, newsletter }, call.now);
      return signInAccount(call, account, post.stay_logged_in);
    });
  },

  async login(post, call) {
    const email = post.email?.trim() ?? "";
    if (!email) return { success: "false", email: "[[Enter your e-mail address. =uen3q6]]" };
    const login = beginLogin(call.database, email, call.now);
    if (!login) {
      return {
        success: "false",
        pass: "[[Too many attempts with this e-mail address. Wait a quarter of an hour, or log in with a code by e-mail. =utm4k8]]",
      };
    }
    const account = accountByEmail(call.database, email);
    // The same answer for a wrong address: it doesn't tell who has an account.
    if (!(await call.passwords.check(post.pass ?? "", account?.password)) || !account) {
      return { success: "false", pass: "[[This password and e-mail address do not belong together. =upw7j4]]" };
    }
    return call.database.transaction(() => {
      endLogin(call.database, login);
      return signInAccount(call, account, post.stay_logged_in);
    });
  },

  logout(_post, call) {
    const account = signedInAccounts(call).find(({ hash }) => hash === call.hash);
    if (account) call.database.transaction(() => signOut(call.database, call.session, account.id, call.now));
    return { success: "true" };
  },

  accounts_get(_post, call) {
    const users = signedInAccounts(call).map(({ name, email, icon }) => ({ name, email, icon }));
    return { success: "true", users };
  },

  account_switch(post, call) {
    const account = signedInAccounts(call).find(({ email }) => email === post.email);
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
