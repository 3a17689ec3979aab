/** How passwords are stored: hashed with scrypt, each with a salt of its own, beside the figures that it took. */
import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);

const KEY_LENGTH = 32;

export interface PasswordCost {
  N: number;
  r: number;
  p: number;
}
/** 16 MiB and about a sixth of a second for each guess. */
const COST: PasswordCost = { N: 2 ** 14, r: 8, p: 5 };
/** Protects nothing; for tests, which register many accounts. */
export const TEST_PASSWORD_COST: PasswordCost = { N: 2, r: 1, p: 1 };

/** So two of the four threads on which Node does such work stay free for the files of pages. */
const AT_ONCE = 2;
/** About four seconds' worth. */
const MOST_WAITING = 50;

function storedText({ N, r, p }: PasswordCost, salt: Buffer, key: Buffer): string {
  return ["scrypt", N, r, p, salt.toString("base64"), key.toString("base64")].join("$");
}

export class Passwords {
  readonly #cost: PasswordCost;
  /** Matches no password, yet takes as long to find that out. */
  readonly #nobody: string;
  #running = 0;
  readonly #waiting: (() => void)[] = [];
  readonly #turns = new Map<string, Promise<unknown>>();

  constructor(cost = COST) {
    this.#cost = cost;
    this.#nobody = storedText(cost, randomBytes(16), randomBytes(KEY_LENGTH));
  }

  /** The text to store for a password. */
  async hash(password: string): Promise<string> {
    const salt = randomBytes(16);
    return storedText(this.#cost, salt, await this.#derive(password, salt, KEY_LENGTH, this.#cost));
  }

  /**
   * Whether a password is the stored one. Without a stored one it is not, after the same time: nobody learns from it
   * which e-mail addresses have accounts.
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

  /** In turn. Fails at once when too many wait: whoever sends them by the hundred would keep everybody out for minutes. */
  async #derive(...input: Parameters<typeof derive>): Promise<Buffer> {
    if (this.#running < AT_ONCE) this.#running++;
    else if (this.#waiting.length < MOST_WAITING) await new Promise<void>((start) => this.#waiting.push(start));
    else throw new Error("Too many passwords wait to be checked.");
    try {
      return await derive(...input);
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#running--;
    }
  }
}
