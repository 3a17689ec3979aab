/**
 * Functions that encryption needs from folders above it, and from its own dialogs. Each is set once its subsystem has
 * started.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { LockedAccount, UnlockResult, WhichKey } from "../server/state/index.ts";

/** The content of a text document during a conversion */
export interface ConvertedTextContent {
  /** The title, encrypted if the account is */
  nickname: string;
  content: unknown;
}

export interface EncryptionHooks {
  /** Asks the user for one of an account's keys. Resolves when the key is in the vault, or the user has canceled. */
  askForKey?(account: LockedAccount, which: WhichKey): Promise<UnlockResult>;
  /** The content of a text document, encrypted with the account's current key, or plain if it has none */
  convertTextContent?(document: StackRecord): Promise<ConvertedTextContent>;
  /**
   * Saves all open text documents, and rejects if one can't be saved. With `lock`, they stay read-only until the
   * account has its new key or `unlockTextDocuments` is called.
   */
  flushTextDocuments?(lock?: boolean): Promise<void>;
  unlockTextDocuments?(): unknown;
  /** The decrypted note of an item's reminder, or ""; undefined if the item has no reminder. */
  decryptReminderNote?(stackId: number): Promise<string | undefined>;
  /** Asks whether to sign out of the account whose key is needed, and does so. */
  askToLogOut?(): unknown;
  /** Leaves the account whose key is needed, and opens the list of accounts. */
  switchAccount?(): unknown;
  /** Functions that delete further data of an account from this device before the user signs out */
  forgetAccountData: Set<(accountHash: string) => Promise<unknown>>;
}

export const encryptionHooks: EncryptionHooks = { forgetAccountData: new Set() };
