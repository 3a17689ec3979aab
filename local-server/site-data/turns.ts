/**
 * Distributes a few slots among accounts for work that can take long, so that an account with a lot of it doesn't delay
 * the others.
 */

/** The total number of slots, and the maximum for one account */
const PLACES = 6;
const PLACES_OF_ONE = 2;
/** The maximum number of slots for background work */
const PLACES_OF_PATIENT = 1;

interface Work {
  readonly account: number;
  /** No request is waiting for this work, so it only starts when there is no other. */
  readonly isPatient: boolean;
  readonly start: () => void;
}

export class Turns {
  /** The running work */
  readonly #running: Work[] = [];
  /** The waiting work by account, in the order in which the accounts take turns */
  readonly #waiting = new Map<number, Work[]>();
  readonly #patient = new Map<number, Work[]>();

  /** Runs work for an account as soon as it is its turn. */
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
      // After all others
      if (line.length) lines.set(account, line);
      next.start();
      return true;
    }
    return false;
  }
}
