/** Faults that a test switches on, to see what pages make of them. */

export interface Fault {
  /**
   * "maintenance": the server is down for everybody. "rotation": asks for a repeat. "outdated": the page's version is too
   * old. "refusal": the procedure is refused. "delay": the answer takes longer. "lost": everything is done and stored,
   * but the connection drops before the answer.
   */
  kind: "maintenance" | "rotation" | "outdated" | "refusal" | "delay" | "lost";
  /** Meets this procedure alone; without it, all of them. */
  proc?: string;
  /** How many requests it meets before it ends; without it, it lasts. */
  times?: number;
  /** The length of a "delay", in milliseconds. */
  delay?: number;
}

export class Faults {
  #faults: Fault[] = [];

  /** Takes the place of all that were switched on before. */
  set(...faults: Fault[]): void {
    this.#faults = faults.map((fault) => ({ ...fault }));
  }

  /** The fault of a kind that meets this request, if there is one. */
  take(kind: Fault["kind"], proc: string): Fault | undefined {
    const fault = this.#faults.find(
      (candidate) =>
        candidate.kind === kind &&
        (candidate.proc ?? proc) === proc &&
        (candidate.times === undefined || candidate.times > 0),
    );
    if (fault?.times !== undefined) fault.times--;
    return fault;
  }
}
