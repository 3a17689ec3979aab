/**
 * Saves what somebody does on the bar, one after the other. The bar shows it at once; while anything waits here it isn't brought in
 * line with the tree, and afterwards it is, so that what has failed goes back by itself.
 */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, registerUnsaved } from "../../server/state/index.ts";

/** Whether the bar that was open when the save was queued still is. */
export type IsCurrent = () => boolean;

export class SaveQueue {
  /** Queued and running ones. */
  pendingSaves = 0;
  #last: Promise<void> = Promise.resolve();
  readonly #life: AbortSignal;
  readonly #onSaved: () => void;

  /** `onSaved` runs after each of them, whatever has become of it. */
  constructor(life: AbortSignal, onSaved: () => void) {
    this.#life = life;
    this.#onSaved = onSaved;
    // The one that runs counts by its request.
    const count = () => Math.max(0, this.pendingSaves - 1);
    registerUnsaved({ count, save: () => this.#last, drop() {} }, life);
  }

  /** Runs a save after those before it, unless the account is left until then. People are told when it fails. */
  queueSave(task: (isCurrent: IsCurrent) => Promise<unknown>): Promise<void> {
    const { hash } = account;
    const isCurrent = () => !this.#life.aborted && account.hash === hash && !account.unloading;
    this.pendingSaves++;
    this.#last = this.#last.then(async () => {
      try {
        if (isCurrent()) await task(isCurrent);
      } catch (error) {
        if (codeOf(error) !== REQUEST_CANCELED) console.error("A change of the quick bar could not be saved.", error);
        if (isCurrent()) tellOfFailure(error);
      }
      this.pendingSaves--;
      if (isCurrent()) this.#onSaved();
    });
    return this.#last;
  }
}

function tellOfFailure(error: unknown): void {
  const text = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
  hard_message(text, { priority: "P0", category: "bookmark-save", error });
}
