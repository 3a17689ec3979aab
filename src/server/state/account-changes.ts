/**
 * Changes of the open account, for everybody who keeps or shows something of it. The sync engine announces what the server's
 * log tells, the settings' saver what this page has chosen, and encryption each change of its key. Features listen from
 * their start, and so hear of a change in the order in which they start.
 */
import type { DesktopSettings } from "../../../shared/desktop/index.ts";
import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import type { ReminderRecord } from "./bookmarks-state.ts";

export interface AccountChanges {
  /** Its own data: its name, address and picture, and its public collections. The state holds the new value already. */
  account: { key: string; value: unknown };
  /**
   * Items were added, changed, moved or removed, and the tree has taken it over. One change for everything that an answer has
   * brought, with the events of other tables in between: whoever follows the log has no gaps.
   */
  items: {
    events: readonly SyncEvent[];
    /** There is more than the page's own edits, of which everybody in it knows. */
    isNews: boolean;
    /** Items came, went or changed their places. */
    structureChanged: boolean;
  };
  /**
   * One setting. The account's settings hold the new value already. What this page chooses is told twice: at once, and when the
   * server has it. `isTogether`: it belongs to a change of several, such as a theme; nobody has chosen this one by itself.
   */
  settings: { name: string; value: unknown; isSaved: boolean; isTogether?: boolean };
  /** Somebody has changed how the window looks on this device, which the themes of an account know too. */
  windowLook: { settings: DesktopSettings };
  /**
   * "converting": the account is on its way to or from encryption, and nobody may leave the page. "key-changes": what was
   * opened with the present key is to be forgotten. "key-changed": the next one is there, or the account is open now.
   */
  encryption: { step: "converting" | "key-changes" | "key-changed" };
  /** The list of the themes that the account has saved, or its schedule. */
  themes: { key: "user_theme_manifest" | "theme_schedule"; value: unknown };
  /** What plays, and where, as the account's latest player tells it. */
  media: { playback: unknown };
  /** The reminder of an item was set, moved, or is over: then there is none. */
  reminders: { stackId: number; reminder: ReminderRecord | null; isDismissed: boolean };
  /** Text documents that others have changed, among those that the page has open. */
  documents: { stackIds: readonly number[] };
}

export type AccountChange = keyof AccountChanges;

/** `isOwn`: this page has made the change itself. */
export type AccountChangeListener<Kind extends AccountChange> = (
  change: AccountChanges[Kind],
  isOwn: boolean,
) => unknown;

type AnyListener = (change: never, isOwn: boolean) => unknown;
const listeners = new Map<AccountChange, Set<AnyListener>>();

/**
 * Hears of one kind of change until the signal ends. What a listener returns is awaited before the next one hears and, on the
 * sync engine's announcements, before the next event is applied. So no listener may wait there for a save: saves wait for
 * the engine, and nothing would leave the page any more.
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

/** Tells everybody who listens, one after the other. A listener that fails keeps the others from nothing. */
export async function announceAccountChange<Kind extends AccountChange>(
  kind: Kind,
  change: AccountChanges[Kind],
  isOwn: boolean,
): Promise<void> {
  for (const listener of [...(listeners.get(kind) ?? [])] as AccountChangeListener<Kind>[]) {
    // One that has ended while an earlier one was awaited hears nothing more.
    if (!listeners.get(kind)?.has(listener as AnyListener)) continue;
    try {
      await listener(change, isOwn);
    } catch (error) {
      console.error(`A change of the account's ${kind} was not followed everywhere.`, error);
      reportCaughtError(error);
    }
  }
}
