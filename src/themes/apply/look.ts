/** What a change of the look is made of, and what it answers. `changeLook` carries it out; everybody who changes a look uses these words. */
import type { ThemeSource } from "../../../shared/protocol/index.ts";
import type { ThemeDesktopSettings, ThemeDisplayKey, ThemeUpdates } from "../file/index.ts";

/** Where a look comes from. One that people have made by hand is "customized" and has no id. */
export interface ThemeSelection {
  source: ThemeSource;
  id: string;
}

/** A look to change to. */
export interface NewLook {
  /** As `convertPendingThemeToPrivateSettings` makes them of a theme, or `earlierLook` of a snapshot. */
  updates: ThemeUpdates;
  /** Without it the account goes on naming the theme that it names now. */
  selection?: ThemeSelection;
}

/** The look before a change: the keys that themes have, and no others. */
export interface LookSnapshot {
  /** As the settings hold them; what nobody has chosen is missing. */
  display: Partial<Record<ThemeDisplayKey, unknown>>;
  /** Missing where no window belongs to the look: in a browser, and on a public collection. */
  desktop?: ThemeDesktopSettings;
  selection: ThemeSelection;
}

/**
 * How far a change is: another one has to end first, its picture is stored, page and window take it over, and its values are saved,
 * `completed` of `total`.
 */
export type LookStep =
  { name: "waiting" | "assets" | "display" | "desktop" } | { name: "saving"; completed: number; total: number };

export interface LookChange {
  /**
   * Asked when the change's turn has come, since another window may have chosen in the meantime. Nothing: there is no need any more.
   * What it throws is the change's failure; nothing has changed then.
   */
  look(): NewLook | undefined | Promise<NewLook | undefined>;
  /** Takes the change back, or keeps it from starting. It then ends as "canceled". */
  signal?: AbortSignal;
  onStep?(step: LookStep): void;
}

/** One step's record, for the report that people may pass on: names of settings, and nothing of the account. */
export interface ThemeOperationResult {
  ok: boolean;
  status: "applied" | "nothing-to-do" | "persisted" | "stored" | "unsupported" | "waiting";
  target: "private" | "public" | "desktop";
  persisted: boolean;
  /** What has changed. */
  keys: string[];
  /** For logs, in English. */
  message: string;
}

/** What became of the earlier look after a failure. */
export interface ThemeRecoveryResult {
  ok: boolean;
  status: "recovered" | "ignored" | "stale";
  /** Page or window show it again. */
  liveRestored: boolean;
  /** It is saved again. False: the account may still hold parts of the new one. */
  persisted: boolean;
  /** There was nothing to give back, or nobody to give it back to. */
  skipped: boolean;
  error?: string;
}

export type LookResult =
  /** `isSaved` is false while the server can't be reached: the look holds, and its values go out by themselves. */
  | {
      status: "changed";
      isSaved: boolean;
      before: LookSnapshot;
      assets: ThemeOperationResult;
      display: ThemeOperationResult;
      desktop: ThemeOperationResult;
    }
  /** The look was in force already: nothing was drawn, stored or saved. */
  | { status: "unchanged"; before: LookSnapshot }
  /** `look` had nothing to change to. */
  | { status: "unneeded" }
  /** The signal has ended it, somebody has chosen another look since, or the account was left. Nobody is to be told. */
  | { status: "canceled" }
  /** `before` is missing where the failure came before the first change. */
  | {
      status: "failed";
      error: Error;
      before?: LookSnapshot;
      recovery: ThemeRecoveryResult;
      desktopRecovery: ThemeRecoveryResult;
    };
