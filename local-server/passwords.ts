/** How passwords are stored: hashed with scrypt, each with a salt of its own, beside the figures that it took. */
import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);

const KEY_LENGTH = 32;
/** 16 MiB and about a sixth of a second for each guess. */
const COST = { N: 2 ** 14, r: 8, p: 5 };

/** The text to store for a password. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt, KEY_LENGTH, COST);
  return ["scrypt", COST.N, COST.r, COST.p, salt.toString("base64"), key.toString("base64")].join("$");
}

/** Matches no password, yet takes as long to find that out. */
const NOBODY = [
  "scrypt",
  COST.N,
  COST.r,
  COST.p,
  randomBytes(16).toString("base64"),
  randomBytes(32).toString("base64"),
];

/**
 * Whether a password is the stored one. Without a stored one it is not, after the same time: nobody learns from it which
 * e-mail addresses have accounts.
 */
export async function checkPassword(password: string, stored = NOBODY.join("$")): Promise<boolean> {
  const [, N, r, p, salt = "", key = ""] = stored.split("$");
  const expected = Buffer.from(key, "base64");
  const found = await derive(password, Buffer.from(salt, "base64"), expected.length, {
    N: Number(N),
    r: Number(r),
    p: Number(p),
  });
  return timingSafeEqual(found, expected);
}
