/**
 * Announces changes of the open account to everything that stores or shows a part of it. The changes come from the sync
 * engine (the account's log), the saver of settings (choices in this page), and encryption (changes of the key).
 * Features start listening when they start, and are notified in that order.
 */
import type { DesktopSettings } from "../../../shared/desktop/index.ts";
import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import type { ReminderRecord } from "./bookmarks-state.ts";

export interface AccountChanges {
  /** The account's name, address, picture and public collections. The state already has the new value. */
  account: { key: string; value: unknown };
  /**
   * Items were added, changed, moved or removed, and the tree is up to date. There is one change for each answer, which
   * also contains the events of other tables, so that code that follows the log has no gaps.
   */
  items: {
    events: readonly SyncEvent[];
    /** Whether this contains more than the page's own edits, which it already shows */
    isNews: boolean;
    /** Whether items were added, removed or moved */
    structureChanged: boolean;
  };
  /**
   * A setting. The account's settings already have the new value. Choices made in this page are announced twice:
   * immediately, and when the server has saved them. `isTogether`: the setting is part of a larger change, such as a
   * theme, and wasn't chosen by itself.
   */
  settings: { name: string; value: unknown; isSaved: boolean; isTogether?: boolean };
  /** The look of the window on this device, which is also part of themes */
  windowLook: { settings: DesktopSettings };
  /**
   * "converting": the account's encryption is being changed, and the page must stay open. "key-changes": forget
   * everything that was decrypted with the current key. "key-changed": there is a new key, or the account was unlocked.
   */
  encryption: { step: "converting" | "key-changes" | "key-changed" };
  /** The list of the account's saved themes, or its schedule */
  themes: { key: "user_theme_manifest" | "theme_schedule"; value: unknown };
  /** What the account's latest player is playing */
  media: { playback: unknown };
  /** The reminder of an item was set or moved; null if it has ended. */
  reminders: { stackId: number; reminder: ReminderRecord | null; isDismissed: boolean };
  /** Open text documents that were changed elsewhere */
  documents: { stackIds: readonly number[] };
}

export type AccountChange = keyof AccountChanges;

/** `isOwn` is true if the change was made in this page. */
export type AccountChangeListener<Kind extends AccountChange> = (
  change: AccountChanges[Kind],
  isOwn: boolean,
) => unknown;

type AnyListener = (change: never, isOwn: boolean) => unknown;
const listeners = new Map<AccountChange, Set<AnyListener>>();

/**
 * Listens to one kind of change until the signal aborts. The result of a listener is awaited before the next one is
 * called and, for changes from the sync engine, before the next event is applied. So listeners must not wait for a
 * save: saves wait for the engine, and nothing would be sent any more.
 */
export function onAccountChange<Kind extends AccountChange>(
  kind: Kind,
  listener: AccountChangeListener<Kind>,
  signal: AbortSignal,
): void {
  if (signal.aborted) return;
  const ofKind = listeners.get(kind) ?? new Set();
  listeners.set(kind, ofKind);
  ofKind.add(listener);
  signal.addEventListener("abort", () => ofKind.delete(listener), { once: true });
}

/** Calls all listeners, one after the other. If one fails, the others are still called. */
export async function announceAccountChange<Kind extends AccountChange>(
  kind: Kind,
  change: AccountChanges[Kind],
  isOwn: boolean,
): Promise<void> {
  for (const listener of [...(listeners.get(kind) ?? [])] as AccountChangeListener<Kind>[]) {
    // It may have ended while an earlier one was running.
    if (!listeners.get(kind)?.has(listener as AnyListener)) continue;
    try {
      await listener(change, isOwn);
    } catch (error) {
      console.error(`A change of the account's ${kind} could not be applied everywhere.`, error);
      reportCaughtError(error);
    }
  }
}
