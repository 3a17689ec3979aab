/** Shares a few places out among accounts, for work that can take long: who has much of it keeps nobody else waiting. */

/** Places in all, and those that one account takes at most. */
const PLACES = 6;
const PLACES_OF_ONE = 2;

export class Turns {
  /** The account of each piece of work that is under way. */
  readonly #running: number[] = [];
  /** What waits, by account; the accounts stand in the order of their turns. */
  readonly #waiting = new Map<number, (() => void)[]>();

  /** Runs work for an account as soon as it is that one's turn. */
  async run<Result>(account: number, work: () => Promise<Result>): Promise<Result> {
    await new Promise<void>((start) => {
      this.#waiting.set(account, [...(this.#waiting.get(account) ?? []), start]);
      this.#startNext();
    });
    try {
      return await work();
    } finally {
      this.#running.splice(this.#running.indexOf(account), 1);
      this.#startNext();
    }
  }

  #startNext(): void {
    if (this.#running.length === PLACES) return;
    for (const [account, [start, ...rest]] of this.#waiting) {
      if (this.#running.filter((other) => other === account).length === PLACES_OF_ONE) continue;
      this.#running.push(account);
      this.#waiting.delete(account);
      // Behind all others.
      if (rest.length) this.#waiting.set(account, rest);
      start?.();
      return;
    }
  }
}
