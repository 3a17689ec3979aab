/**
 * The queue for everything in the sync engine that reads or changes the tree: answers, moves, removals and recovery run
 * one after the other.
 */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { requestServices } from "../requests/index.ts";
import type { AccountSession } from "./account-session.ts";

export class ApplyQueue {
  /** A step has failed, so the tree may be outdated until it is recovered. */
  needsRecovery = false;
  readonly #session: AccountSession;
  readonly #onFailure: () => void;
  #last: Promise<unknown> = Promise.resolve();

  constructor(session: AccountSession, onFailure: () => void) {
    this.#session = session;
    this.#onFailure = onFailure;
  }

  /**
   * Runs a step after all earlier ones, whether or not they succeeded. Resolves with its result, or with nothing if the
   * account was closed before its turn.
   */
  run<Result>(step: () => Promise<Result>): Promise<Result | undefined> {
    const result = this.#last.then(async () => {
      if (!this.#session.isOpen) return undefined;
      try {
        return await step();
      } catch (error) {
        this.needsRecovery = true;
        this.#onFailure();
        // The recovery starts automatically, so the user isn't told.
        throw requestServices().markErrorHandled(error);
      }
    });
    this.#last = result.catch((error) => {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("generalUpdate queue recovered after error", error);
    });
    return result;
  }

  /** Resolves when all steps that are in the queue now have run. */
  async idle(): Promise<void> {
    await this.#last;
  }
}
