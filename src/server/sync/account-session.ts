/** The time for which one account is open in the page. The parts of a sync engine ask here whether they may still act. */

import { canceledRequestError } from "../../core/errors/index.ts";
import { AppState } from "../state/index.ts";

export class AccountSession {
  readonly #left = new AbortController();

  /** False as soon as the account is being left; to be asked after every wait. */
  get isOpen(): boolean {
    return !this.#left.signal.aborted && !AppState.bookmarks.unloading;
  }

  /** Aborted when the account is left, to end listeners with. */
  get left(): AbortSignal {
    return this.#left.signal;
  }

  requireOpen(): void {
    if (!this.isOpen) throw canceledRequestError("Bookmark account was closed.");
  }

  /** The promise's value, or a rejection as soon as the account is left. */
  whileOpen<Value>(promise: Promise<Value>): Promise<Value> {
    return new Promise((resolve, reject) => {
      const settled = new AbortController();
      const leave = () => reject(this.left.reason);
      if (this.left.aborted) leave();
      else this.left.addEventListener("abort", leave, { signal: settled.signal });
      promise.then(resolve, reject).finally(() => settled.abort());
    });
  }

  end(): void {
    this.#left.abort(canceledRequestError("Bookmark account was closed."));
  }
}
