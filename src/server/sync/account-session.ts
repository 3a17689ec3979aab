/**
 * The time during which an account is open in the page. The parts of the sync engine ask here whether they may still
 * act.
 */
import { canceledRequestError } from "../../core/errors/index.ts";
import { AppState } from "../state/index.ts";

export class AccountSession {
  readonly #left = new AbortController();

  /** False as soon as the account is being closed. Check this after every wait. */
  get isOpen(): boolean {
    return !this.#left.signal.aborted && !AppState.bookmarks.unloading;
  }

  /** Aborts when the account is closed. Use this to remove listeners. */
  get left(): AbortSignal {
    return this.#left.signal;
  }

  requireOpen(): void {
    if (!this.isOpen) throw canceledRequestError("Bookmark account was closed.");
  }

  /** Resolves like the promise, or rejects as soon as the account is closed. */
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
