/**
 * The queue of everything that reads or changes the tree for the sync engine: answers, moves, removals and recovery take
 * their turns here and never meet halfway.
 */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { requestServices } from "../requests/index.ts";
import type { AccountSession } from "./account-session.ts";

export class ApplyQueue {
  /** A step has failed, so the tree may lag behind the server until somebody recovers. */
  needsRecovery = false;
  readonly #session: AccountSession;
  readonly #onFailure: () => void;
  #last: Promise<unknown> = Promise.resolve();

  constructor(session: AccountSession, onFailure: () => void) {
    this.#session = session;
    this.#onFailure = onFailure;
  }

  /**
   * Runs a step after all that were queued before it, however they ended. Resolves with the step's result, or with
   * nothing when the account was left before its turn.
   */
  run<Result>(step: () => Promise<Result>): Promise<Result | undefined> {
    const result = this.#last.then(async () => {
      if (!this.#session.isOpen) return undefined;
      try {
        return await step();
      } catch (error) {
        this.needsRecovery = true;
        this.#onFailure();
        // It is repaired without anybody's help.
        throw requestServices().markErrorHandled(error);
      }
    });
    this.#last = result.catch((error) => {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("generalUpdate queue recovered after error", error);
    });
    return result;
  }

  /** Resolves when everything that is queued now has had its turn. */
  async idle(): Promise<void> {
    await this.#last;
  }
}
