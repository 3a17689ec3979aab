/** Stores passwords, hashed with scrypt. Each has its own salt, and is stored with the parameters that were used. */
import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);

const KEY_LENGTH = 32;

export interface PasswordCost {
  N: number;
  r: number;
  p: number;
}
/** 16 MiB and about a sixth of a second per attempt */
const COST: PasswordCost = { N: 2 ** 14, r: 8, p: 5 };
/** Offers no protection; for tests, which register many accounts */
export const TEST_PASSWORD_COST: PasswordCost = { N: 2, r: 1, p: 1 };

/** Node has four threads for such work, so two remain for serving files. */
const AT_ONCE = 2;
/** About four seconds of work */
const MAX_WAITING = 50;

function storedText({ N, r, p }: PasswordCost, salt: Buffer, key: Buffer): string {
  return ["scrypt", N, r, p, salt.toString("base64"), key.toString("base64")].join("$");
}

export class Passwords {
  readonly #cost: PasswordCost;
  /** Matches no password, but takes just as long to check. */
  readonly #nobody: string;
  #running = 0;
  readonly #waiting: (() => void)[] = [];
  readonly #turns = new Map<string, Promise<unknown>>();

  constructor(cost = COST) {
    this.#cost = cost;
    this.#nobody = storedText(cost, randomBytes(16), randomBytes(KEY_LENGTH));
  }

  /** Returns the text to store for a password. */
  async hash(password: string): Promise<string> {
    const salt = randomBytes(16);
    return storedText(this.#cost, salt, await this.#derive(password, salt, KEY_LENGTH, this.#cost));
  }

  /**
   * Compares a password with the stored one. Without a stored password, this takes just as long, so that the time
   * doesn't reveal which addresses have accounts.
   */
  async check(password: string, stored = this.#nobody): Promise<boolean> {
    const [, N, r, p, salt = "", key = ""] = stored.split("$");
    const expected = Buffer.from(key, "base64");
    const found = await this.#derive(password, Buffer.from(salt, "base64"), expected.length, {
      N: Number(N),
      r: Number(r),
      p: Number(p),
    });
    return timingSafeEqual(found, expected);
  }

  /** Runs checks with the same name one after the other. */
  async inTurn<Result>(name: string, check: () => Promise<Result>): Promise<Result> {
    const turn = (this.#turns.get(name) ?? Promise.resolve()).then(check, check);
    this.#turns.set(name, turn);
    try {
      return await turn;
    } finally {
      if (this.#turns.get(name) === turn) this.#turns.delete(name);
    }
  }

  /**
   * Hashes only a few passwords at a time. Fails immediately if too many are waiting, so that a flood of requests can't block
   * everybody for minutes.
   */
  async #derive(...input: Parameters<typeof derive>): Promise<Buffer> {
    if (this.#running < AT_ONCE) this.#running++;
    else if (this.#waiting.length < MAX_WAITING) await new Promise<void>((start) => this.#waiting.push(start));
    else throw new Error("Too many passwords are waiting to be checked.");
    try {
      return await derive(...input);
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#running--;
    }
  }
}
