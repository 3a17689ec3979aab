/**
 * The types of a change of the look and of its result. `changeLook` makes the change; all code that changes a look uses
 * these types.
 */
import type { ThemeSource } from "../../../shared/protocol/index.ts";
import type { ThemeDesktopSettings, ThemeDisplayKey, ThemeUpdates } from "../file/index.ts";

/** The source of a look. A look made by hand is "customized" and has no id. */
export interface ThemeSelection {
  source: ThemeSource;
  id: string;
}

/** A look to change to */
export interface NewLook {
  /** Created by `convertPendingThemeToPrivateSettings` from a theme, or by `lookFromSnapshot` from a snapshot */
  updates: ThemeUpdates;
  /** If omitted, the account keeps the name of its current theme. */
  selection?: ThemeSelection;
}

/** The look before a change, limited to the settings that themes change */
export interface LookSnapshot {
  /** The values of the settings. Unset ones are missing. */
  display: Partial<Record<ThemeDisplayKey, unknown>>;
  /** Missing if the look doesn't include a window: in a browser, and in a public collection. */
  desktop?: ThemeDesktopSettings;
  selection: ThemeSelection;
}

/**
 * The progress of a change: it waits for another one, its picture has been stored, page and window adopt it, and its
 * values are being saved (`completed` of `total`).
 */
export type LookStep =
  { name: "waiting" | "assets" | "display" | "desktop" } | { name: "saving"; completed: number; total: number };

export interface LookChange {
  /**
   * Called when it is the change's turn, because another window may have chosen in the meantime. Returns undefined if
   * no change is needed any more. If it throws, the change fails with that error before anything has changed.
   */
  look(): NewLook | undefined | Promise<NewLook | undefined>;
  /** Cancels the change or reverts it. It then ends as "canceled". */
  signal?: AbortSignal;
  onStep?(step: LookStep): void;
}

/**
 * The record of one step, for a report that users may share. Contains names of settings, but no data of the account.
 */
export interface ThemeOperationResult {
  ok: boolean;
  status: "applied" | "nothing-to-do" | "persisted" | "stored" | "unsupported" | "waiting";
  target: "private" | "public" | "desktop";
  persisted: boolean;
  /** The settings that have changed */
  keys: string[];
  /** For logs, in English */
  message: string;
}

/** What happened to the earlier look after a failure */
export interface ThemeRecoveryResult {
  ok: boolean;
  status: "recovered" | "ignored" | "stale";
  /** Page or window show it again. */
  liveRestored: boolean;
  /** Whether it was saved again. If not, the account may still contain parts of the new one. */
  persisted: boolean;
  /** There was nothing to restore, or the account was closed. */
  skipped: boolean;
  error?: string;
}

export type LookResult =
  /** `isSaved` is false if the server can't be reached. The look stays, and its values are sent automatically later. */
  | {
      status: "changed";
      isSaved: boolean;
      before: LookSnapshot;
      assets: ThemeOperationResult;
      display: ThemeOperationResult;
      desktop: ThemeOperationResult;
    }
  /** The look was already applied, so nothing was changed or saved. */
  | { status: "unchanged"; before: LookSnapshot }
  /** `look` returned undefined. */
  | { status: "unneeded" }
  /**
   * The signal was aborted, the user has chosen another look since, or the account was closed. No message is needed.
   */
  | { status: "canceled" }
  /** `before` is missing if the failure came before the first change. */
  | {
      status: "failed";
      error: Error;
      before?: LookSnapshot;
      recovery: ThemeRecoveryResult;
      desktopRecovery: ThemeRecoveryResult;
    };
