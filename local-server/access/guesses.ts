/**
 * Checks every password that is typed, and limits the attempts: after too many wrong ones, further attempts are refused
 * for a while.
 */
import type { PasswordRefusal } from "../../shared/protocol/index.ts";
import { type Account, type Asking, accountByEmail } from "./accounts.ts";
import type { Passwords } from "./passwords.ts";
import { digestOf } from "./secrets.ts";
import { knownDevice } from "./sessions.ts";

export const GUESS_LIMIT = { most: 10, within: 15 * 60_000 };

export interface Guess {
  /** What the password is for */
  opens: string;
  /** Attempts with the same value are counted together. */
  by: string | number;
}

interface Checking extends Asking {
  readonly passwords: Passwords;
}

/** Compares a typed password with the stored one, or answers "wait" after too many wrong attempts. */
export async function checkGuess(
  { database, now, passwords }: Checking,
  { by, opens }: Guess,
  password: string,
  stored: string | undefined,
): Promise<"right" | "wrong" | "wait"> {
  // A new password starts without wrong attempts, because they were made for the old one.
  const guess = digestOf([opens, by, stored].join("\n"));
  // One after the other, so that simultaneous attempts neither bypass the limit nor reach it with the right password.
  return passwords.inTurn(guess, async () => {
    database.run("DELETE FROM wrong_guess WHERE at <= ?", now - GUESS_LIMIT.within);
    const wrong = database.one<{ count: number }>("SELECT count(*) AS count FROM wrong_guess WHERE guess = ?", guess);
    if (wrong!.count >= GUESS_LIMIT.most) return "wait";
    if (await passwords.check(password, stored)) return "right";
    database.run("INSERT INTO wrong_guess (guess, at) VALUES (?, ?)", guess, now);
    return "wrong";
  });
}

/**
 * Checks the password of the account with this address. Attempts from unknown devices are counted together, those from
 * each known device separately.
 */
export async function checkAccountPassword(
  call: Checking,
  email: string,
  password: string,
  stored: string | undefined,
): ReturnType<typeof checkGuess> {
  const guess = { opens: `account ${email.toLowerCase()}`, by: knownDevice(call.database, call.session, email) };
  const verdict = await checkGuess(call, guess, password, stored);
  // The owner may have changed the password while this check was waiting.
  return verdict === "right" && accountByEmail(call.database, email)?.password !== stored ? "wrong" : verdict;
}

/**
 * Checks the current password (`pass`) for everything that changes or reveals more of an account than being signed in
 * allows. Returns the refusal, or undefined if the password is right.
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
        : "[[Too many wrong passwords. Wait 15 minutes. =upwwt6]]",
    item: "pass",
    ...(verdict === "wrong" && { password_incorrect: "true" }),
  };
}
