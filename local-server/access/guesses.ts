/**
 * Every password that somebody types is checked here, so that none can be found by trying: after so many wrong ones, whoever
 * types them has to wait.
 */
import type { PasswordRefusal } from "../../shared/protocol/index.ts";
import { type Account, type Asking, accountByEmail } from "./accounts.ts";
import type { Passwords } from "./passwords.ts";
import { digestOf } from "./secrets.ts";
import { knownDevice } from "./sessions.ts";

export const WRONG_GUESSES = { most: 10, within: 15 * 60_000 };

export interface Guess {
  /** What the password opens. */
  opens: string;
  /** Whose guesses count together. */
  by: string | number;
}

interface Checking extends Asking {
  readonly passwords: Passwords;
}

/** Whether a typed password is the stored one, or whoever types it has to wait. */
export async function checkGuess(
  { database, now, passwords }: Checking,
  { by, opens }: Guess,
  password: string,
  stored: string | undefined,
): Promise<"right" | "wrong" | "wait"> {
  // A new password begins with none: those guesses were made at the old one.
  const guess = digestOf([opens, by, stored].join("\n"));
  // Many at once neither get past the limit nor reach it with the right password.
  return passwords.inTurn(guess, async () => {
    database.run("DELETE FROM wrong_guess WHERE at <= ?", now - WRONG_GUESSES.within);
    const wrong = database.one<{ count: number }>("SELECT count(*) AS count FROM wrong_guess WHERE guess = ?", guess);
    if (wrong!.count >= WRONG_GUESSES.most) return "wait";
    if (await passwords.check(password, stored)) return "right";
    database.run("INSERT INTO wrong_guess (guess, at) VALUES (?, ?)", guess, now);
    return "wrong";
  });
}

/** The same for the password of the account with this address. Strangers count together, a device that it knows alone. */
export async function checkAccountPassword(
  call: Checking,
  email: string,
  password: string,
  stored: string | undefined,
): ReturnType<typeof checkGuess> {
  const guess = { opens: `account ${email.toLowerCase()}`, by: knownDevice(call.database, call.session, email) };
  const verdict = await checkGuess(call, guess, password, stored);
  // It may have waited in line while the owner chose another one.
  return verdict === "right" && accountByEmail(call.database, email)?.password !== stored ? "wrong" : verdict;
}

/**
 * The one check of the current password (`pass`), for whatever changes or reveals more of an account than its sign-in alone
 * allows. Answers what to refuse the request with, or nothing when the password is right.
 */
export async function refusalWithoutPassword(
  call: Checking & { readonly account: Account },
  pass: string,
): Promise<PasswordRefusal | undefined> {
  const { email, password } = call.account;
  const verdict = await checkAccountPassword(call, email, pass, password);
  if (verdict === "right") return undefined;
  return {
    success: "false",
    failure:
      verdict === "wrong"
        ? "[[This is not the right password. =mgpwrg]]"
        : "[[Too many wrong passwords. Wait a quarter of an hour. =upwwt6]]",
    item: "pass",
    ...(verdict === "wrong" && { password_incorrect: "true" }),
  };
}
