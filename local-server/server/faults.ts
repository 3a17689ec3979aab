/** Faults that tests can switch on, to see how pages handle them */

export interface Fault {
  /**
   * "maintenance": the server is unavailable for everyone. "rotation": requests a repetition. "outdated": the page's
   * version is too old. "refusal": the procedure is refused. "delay": the answer takes longer. "lost": everything is
   * done and stored, but the connection closes before the answer.
   */
  kind: "maintenance" | "rotation" | "outdated" | "refusal" | "delay" | "lost";
  /** The procedure that is affected; by default, all of them */
  proc?: string;
  /** The number of affected requests; unlimited by default */
  times?: number;
  /** The duration of a "delay", in milliseconds */
  delay?: number;
}

export class Faults {
  #faults: Fault[] = [];

  /** Replaces all current faults. */
  set(...faults: Fault[]): void {
    this.#faults = faults.map((fault) => ({ ...fault }));
  }

  /** The fault of a kind that applies to this request, if there is one */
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
