/**
 * Saves changes of the bar one after the other. The bar shows them immediately. While saves are pending, it isn't
 * updated from the tree; afterwards it is, which reverts what has failed.
 */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, registerUnsaved } from "../../server/state/index.ts";

/** Whether the bar that queued the save is still the current one */
export type IsCurrent = () => boolean;

export class SaveQueue {
  /** Including the one that is running */
  pendingSaves = 0;
  #last: Promise<void> = Promise.resolve();
  readonly #life: AbortSignal;
  readonly #onSaved: () => void;

  /** `onSaved` is called after each save, whether it has succeeded or not. */
  constructor(life: AbortSignal, onSaved: () => void) {
    this.#life = life;
    this.#onSaved = onSaved;
    // The running save isn't counted, because its request is.
    const count = () => Math.max(0, this.pendingSaves - 1);
    registerUnsaved({ count, save: () => this.#last, drop() {} }, life);
  }

  /** Runs a save after the previous ones, unless the account was closed by then. If it fails, the user is told. */
  queueSave(task: (isCurrent: IsCurrent) => Promise<unknown>): Promise<void> {
    const { hash } = account;
    const isCurrent = () => !this.#life.aborted && account.hash === hash && !account.unloading;
    this.pendingSaves++;
    this.#last = this.#last.then(async () => {
      try {
        if (isCurrent()) await task(isCurrent);
      } catch (error) {
        if (codeOf(error) !== REQUEST_CANCELED) console.error("A change of the quick bar could not be saved.", error);
        if (isCurrent()) showSaveFailure(error);
      }
      this.pendingSaves--;
      if (isCurrent()) this.#onSaved();
    });
    return this.#last;
  }
}

function showSaveFailure(error: unknown): void {
  const text = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
  hard_message(text, { priority: "P0", category: "bookmark-save", error });
}
