/** What opens the form for new bookmarks, and how. */
import type { FiledDraft } from "../suggestions/index.ts";

export interface AddHelperOpenOptions {
  /** Takes the place of the draft that lies on this device. */
  initialDraft?: FiledDraft;
  /** Goes past the first page if the given address can be saved. */
  skipUrlEntry?: boolean;
  /** How many folders are suggested; 4 unless given. */
  recommendationLimit?: 2 | 4;
  /** Told once, when the bookmark is saved. */
  onSaved?(): void;
}

export interface AddHelperCloseOptions {
  /** Closes at once, whatever is under way: the account has been left. */
  discard?: boolean;
  /** False: the draft isn't stored once more. */
  persistDraft?: boolean;
  /** False: the add button doesn't get the focus. */
  restoreFocus?: boolean;
}

export interface AddHelper {
  readonly isOpen: boolean;
  /**
   * Resolves with true when a given draft was stored, and with false when it wasn't or the account has been left; with nothing
   * when the form was open already.
   */
  open(options?: AddHelperOpenOptions): Promise<boolean | undefined>;
  /** Does nothing while the bookmark is being saved. The draft stays on this device. */
  close(options?: AddHelperCloseOptions): void;
  toggle(): Promise<void>;
  /** The folders of the account have changed. */
  followFolders(): void;
}
