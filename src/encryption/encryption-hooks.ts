/** What encryption asks of folders above it, and of its own dialogs. Each member is there once its subsystem has started. */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { LockedAccount, UnlockResult, WhichKey } from "../server/state/index.ts";

/** The content of a text document as a conversion sends it. */
export interface ConvertedTextContent {
  /** The title, sealed where the account is encrypted. */
  nickname: string;
  content: unknown;
}

export interface EncryptionHooks {
  /** Asks somebody for one of an account's keys. Resolves once the key is in the vault, or when they have given up. */
  askForKey?(account: LockedAccount, which: WhichKey): Promise<UnlockResult>;
  /** The content of a text document, sealed with the account's current key or open, as the account is now. */
  convertTextContent?(document: StackRecord): Promise<ConvertedTextContent>;
  /**
   * Saves all open text documents, and rejects when one isn't saved. With `lock`, nobody writes in them any more, until the account has
   * its new key or `unlockTextDocuments` is called.
   */
  flushTextDocuments?(lock?: boolean): Promise<void>;
  unlockTextDocuments?(): unknown;
  /** The open note of an item's reminder, "" for none; nothing for an item without a reminder. */
  openReminderNote?(stackId: number): Promise<string | undefined>;
  /** Asks whether to sign out of the account whose key is asked for, and does it. */
  askToLogOut?(): unknown;
  /** Leaves the account whose key is asked for, and leads to the others. */
  switchAccount?(): unknown;
  /** Puts away what else this device keeps of an account, before somebody signs out of it. */
  forgetAccountData: Set<(accountHash: string) => Promise<unknown>>;
}

export const encryptionHooks: EncryptionHooks = { forgetAccountData: new Set() };
