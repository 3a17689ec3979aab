/** Accounts: registration and login, and which of them are signed in on a device. */
import { randomInt } from "node:crypto";
import {
  ACCOUNT_SIGNED_OUT,
  type AccountRow,
  type FormRefusal,
  type SignedInAnswer,
} from "../src/server/procedures.ts";
import { type Call, type Handlers, Refusal } from "./call.ts";
import type { Database } from "./database.ts";
import { checkPassword, hashPassword } from "./passwords.ts";
import { signIn } from "./sessions.ts";

export interface Account extends AccountRow {
  id: number;
  hash: string;
  password: string;
  newsletter: number;
  created: number;
  login_count: number;
}

const HASH_LETTERS = "abcdefghijklmnopqrstuvwxyz0123456789";
const HASH_LENGTH = 30;

const NAME_LENGTH = 100;
/** The longest address that mail servers take. */
const EMAIL_LENGTH = 254;
const PASSWORD_LENGTH = { least: 8, most: 1000 };

function newHash(): string {
  return Array.from({ length: HASH_LENGTH }, () => HASH_LETTERS[randomInt(HASH_LETTERS.length)]).join("");
}

function accountByEmail(database: Database, email: string): Account | undefined {
  return database.one<Account>("SELECT * FROM account WHERE email = ?", email);
}

/** The accounts that are signed in on the request's device, the first one first. */
function signedInAccounts({ database, session, now }: Call): Account[] {
  return database.all<Account>(
    `SELECT account.* FROM signed_in JOIN account ON account.id = signed_in.account
     WHERE device = ? AND (until IS NULL OR until > ?) ORDER BY since, account.id`,
    session.device,
    now,
  );
}

/** The account whose endpoint was posted to. Refuses the request when it isn't signed in on this device. */
export function requireAccount(call: Call): Account {
  const account = signedInAccounts(call).find(({ hash }) => hash === call.hash);
  if (!account) throw new Refusal({ redirect_to_login: "true" });
  return account;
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
  if (!name) faults.name = "Enter your name.";
  else if (name.length > NAME_LENGTH) faults.name = `Enter a name of at most ${NAME_LENGTH} characters.`;
  if (!/^[^\s@]+@[^\s@]+$/.test(email) || email.length > EMAIL_LENGTH) faults.email = "Enter a valid e-mail address.";
  if (pass.length < PASSWORD_LENGTH.least) {
    faults.pass = `Choose a password of at least ${PASSWORD_LENGTH.least} characters.`;
  } else if (pass.length > PASSWORD_LENGTH.most) {
    faults.pass = `Choose a password of at most ${PASSWORD_LENGTH.most} characters.`;
  }
  return Object.keys(faults).length ? { success: "false", ...faults } : undefined;
}

export const accountProcedures = {
  async register(post, call) {
    const name = post.name?.trim() ?? "";
    const email = post.email?.trim() ?? "";
    const faults = registrationFaults(name, email, post.pass ?? "");
    if (faults) return faults;
    const password = await hashPassword(post.pass ?? "");
    return call.database.transaction(() => {
      if (accountByEmail(call.database, email)) {
        return { success: "false", email: "There is an account with this e-mail address already." };
      }
      call.database.run(
        "INSERT INTO account (hash, email, name, password, newsletter, created, login_count) VALUES (?, ?, ?, ?, ?, ?, 0)",
        newHash(),
        email,
        name,
        password,
        post.newsletter === "1" ? 1 : 0,
        call.now,
      );
      return signInAccount(call, accountByEmail(call.database, email)!, post.stay_logged_in);
    });
  },

  async login(post, call) {
    const email = post.email?.trim() ?? "";
    if (!email) return { success: "false", email: "Enter your e-mail address." };
    const account = accountByEmail(call.database, email);
    // The same answer for a wrong address: it doesn't tell who has an account.
    if (!(await checkPassword(post.pass ?? "", account?.password)) || !account) {
      return { success: "false", pass: "This password and e-mail address don't belong together." };
    }
    return call.database.transaction(() => signInAccount(call, account, post.stay_logged_in));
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
        message: "This account is no longer signed in on this device. Sign in again to open it.",
      };
    }
    return { success: "true", hash: account.hash };
  },
} satisfies Partial<Handlers>;
