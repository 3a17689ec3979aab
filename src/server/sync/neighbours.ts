/**
 * What the sync engine and adding ask of subsystems that a page can do without. Everything here answers as if its
 * subsystem had nothing to say; a subsystem puts its own operations in place of these when it is loaded.
 */

import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { AppState } from "../state/app-state.ts";
import type { ReminderRecord } from "../state/bookmarks-state.ts";

export const neighbours = {
  encryption: {
    /** Seals what is saved on an encrypted account; leaves it as it is on others. */
    async seal(value: string | Uint8Array): Promise<string> {
      if (typeof value === "string" && (value === "" || !AppState.bookmarks.key_check)) return value;
      // Better not saved than saved for everybody to read.
      throw new Error("Nothing in this page can seal texts for the encrypted account.");
    },
    /** Keeps people on the page while the account is converted. */
    blockRouteChanges(): void {},
    /** Goes on with the account's conversion. */
    async resumeConversion(): Promise<void> {},
    /** Asks for the key of an account that was encrypted in another window; resolves once it is there. */
    async unlock(): Promise<void> {},
    async forgetKeys(): Promise<void> {},
  },
  suggestions: {
    /** Brings the folder index up to date. */
    apply(_events: readonly SyncEvent[], _tree: StackMap, _cursor: number): void {},
    async clearEncryptedCache(): Promise<void> {},
    async configureCache(): Promise<void> {},
  },
  search: {
    /** Runs the open search again, because items have changed. */
    async refresh(): Promise<void> {},
    removeItem(_stackId: number): void {},
  },
  themes: {
    async takeManifest(_value: unknown): Promise<void> {},
    async takeSchedule(_value: unknown): Promise<void> {},
  },
  media: {
    takePlayback(_value: unknown): void {},
  },
  quickBar: {
    /** The item that a shortcut was made from, or null. */
    originOf(_shortcutId: number): number | null {
      return null;
    },
    takeOriginChange(_event: SyncEvent): void {},
    clearOrigin(_shortcutId: number): void {},
  },
  reminders: {
    /** Starts the timers anew, because reminders have changed. */
    scheduleTimers(): void {},
    closeAlert(_stackId: number): void {},
  },
  details: {
    showReminder(_stackId: number, _reminder: ReminderRecord | null): void {},
    /** Reads the page behind a new link and fills the link from it, or only suggests what it found. */
    loadSiteData(_record: StackRecord, _suggestOnly: boolean, onDone: () => void): void {
      onDone();
    },
  },
  documents: {
    /** Some open documents may have changed on the server, these for certain. */
    refreshChanged(_stackIds: readonly number[]): void {},
  },
  startingChoices: {
    refresh(): void {},
  },
  images: {
    /** An icon, given as a data address, small enough to be stored; "" when it can't be one. */
    async optimizeUploadIcon(dataAddress: string): Promise<string> {
      return dataAddress;
    },
  },
};
