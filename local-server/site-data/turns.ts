/** Shares a few places out among accounts, for work that can take long: who has much of it keeps nobody else waiting. */

/** Places in all, and those that one account takes at most. */
const PLACES = 6;
const PLACES_OF_ONE = 2;
/** Of those, work that nobody waits for takes no more. */
const PLACES_OF_PATIENT = 1;

interface Work {
  readonly account: number;
  /** Nobody waits for it: it begins when no other can. */
  readonly isPatient: boolean;
  readonly start: () => void;
}

export class Turns {
  /** What is under way. */
  readonly #running: Work[] = [];
  /** What waits, by account; the accounts stand in the order of their turns. */
  readonly #waiting = new Map<number, Work[]>();
  readonly #patient = new Map<number, Work[]>();

  /** Runs work for an account as soon as it is that one's turn. */
  async run<Result>(account: number, work: () => Promise<Result>, isPatient = false): Promise<Result> {
    let place: Work | undefined;
    await new Promise<void>((start) => {
      place = { account, isPatient, start };
      const lines = isPatient ? this.#patient : this.#waiting;
      lines.set(account, lines.get(account) ?? []);
      lines.get(account)!.push(place);
      this.#startNext();
    });
    try {
      return await work();
    } finally {
      this.#running.splice(this.#running.indexOf(place!), 1);
      this.#startNext();
    }
  }

  #startNext(): void {
    if (this.#running.length < PLACES && !this.#startOf(this.#waiting)) this.#startOf(this.#patient);
  }

  #startOf(lines: Map<number, Work[]>): boolean {
    for (const [account, line] of lines) {
      const own = this.#running.filter((other) => other.account === account);
      const patient = own.filter(({ isPatient }) => isPatient);
      if (own.length === PLACES_OF_ONE || (lines === this.#patient && patient.length === PLACES_OF_PATIENT)) continue;
      const next = line.shift()!;
      this.#running.push(next);
      lines.delete(account);
      // Behind all others.
      if (line.length) lines.set(account, line);
      next.start();
      return true;
    }
    return false;
  }
}
