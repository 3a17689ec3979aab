/** The interface for opening the form for new bookmarks */
import type { LocatedDraft } from "../suggestions/index.ts";

export interface AddHelperOpenOptions {
  /** Replaces the draft stored on this device. */
  initialDraft?: LocatedDraft;
  /** Skips the first page if the given address is valid. */
  skipUrlEntry?: boolean;
  /** The number of suggested folders; 4 by default */
  recommendationLimit?: 2 | 4;
  /** Called once when the bookmark has been saved. */
  onSaved?(): void;
}

export interface AddHelperCloseOptions {
  /** Closes immediately, whatever is running, because the account was closed. */
  discard?: boolean;
  /** If false, the draft isn't stored again. */
  persistDraft?: boolean;
  /** If false, the add button isn't focused. */
  restoreFocus?: boolean;
}

export interface AddHelper {
  readonly isOpen: boolean;
  /**
   * Resolves with true if a given draft was stored, with false if it wasn't or the account was closed, and with
   * undefined if the form was already open.
   */
  open(options?: AddHelperOpenOptions): Promise<boolean | undefined>;
  /** Does nothing while the bookmark is being saved. The draft stays on this device. */
  close(options?: AddHelperCloseOptions): void;
  toggle(): Promise<void>;
  /** Call this when the account's folders have changed. */
  followFolders(): void;
}
