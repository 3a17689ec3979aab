/**
 * Makes all changes that concern the whole look: choosing a theme, the schedule, the first theme, replacing a missing
 * one, and going back. For each account and device, only one change runs at a time, in all windows; the next one
 * requests its look when it is its turn. Page and window show the new look immediately, and its values are saved
 * together. If anything fails, the change reverts what it has set itself, unless that has been changed since, so that
 * nobody keeps half a look. Never rejects.
 */
import { lacksNetwork } from "../../core/addresses/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  AppState,
  isPublicPage,
  MAX_SAVE_WAIT,
  type SendResult,
  saveTogether,
  settingValue,
} from "../../server/state/index.ts";
import { THEME_BACKGROUND_IMAGE_KEY, type ThemeDesktopSettings, type ThemeDesktopValues } from "../file/index.ts";
import { getPrivateThemeSessionKey, isPrivateThemeSessionCurrent } from "./context.ts";
import {
  changedChoices,
  createPrivateThemeDisplayStateUpdates,
  currentSelection,
  hasExternalPicture,
  type LookChoices,
  lookChoices,
  looksSame,
  selectionChoices,
  snapshotPrivateThemeDisplay,
} from "./display-look.ts";
import type {
  LookChange,
  LookResult,
  LookSnapshot,
  NewLook,
  ThemeOperationResult,
  ThemeRecoveryResult,
} from "./look.ts";
import { assimilateThemeAssetUpdates } from "./theme-picture.ts";
import {
  applyPrivateThemeDesktopUpdates,
  changedWindowValues,
  getPrivateThemeDesktopSettings,
  windowValues,
} from "./window-look.ts";

/** Changes the look of the open account, or of the open public collection. */
export async function changeLook(change: LookChange): Promise<LookResult> {
  const work = new LookWork(change);
  try {
    change.onStep?.({ name: "waiting" });
    const lock = `dovenix_look_${AppState.bookmarks.hash ?? ""}`;
    return await navigator.locks.request(lock, { signal: change.signal }, () => work.run());
  } catch (error) {
    return work.fail(error);
  }
}

/** The current look, to return to it later */
async function takeLookSnapshot(): Promise<LookSnapshot> {
  const desktop = isPublicPage() ? undefined : await getPrivateThemeDesktopSettings();
  return { display: snapshotPrivateThemeDisplay(), selection: currentSelection(), ...(desktop && { desktop }) };
}

/** Creates the change that restores an earlier look. */
export function lookFromSnapshot({ desktop, display, selection }: LookSnapshot): NewLook {
  const updates = {
    target: isPublicPage() ? ("public" as const) : ("private" as const),
    display: createPrivateThemeDisplayStateUpdates(display),
    desktop: { set: desktop ?? {}, delete: [] },
    assets: {},
  };
  return { updates, selection };
}

/** Waits for the server's decisions, but not longer than is reasonable for the user. */
async function settle(
  saves: ReadonlyMap<unknown, Promise<SendResult>>,
  onDecided?: (completed: number) => void,
): Promise<SendResult[] | "waiting"> {
  let completed = 0;
  const decisions = [...saves.values()].map(async (save) => {
    const result = await save;
    onDecided?.(++completed);
    return result;
  });
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise<"waiting">((resolve) => {
    timer = setTimeout(resolve, lacksNetwork() ? 0 : MAX_SAVE_WAIT, "waiting");
  });
  const result = await Promise.race([Promise.all(decisions), patience]);
  clearTimeout(timer);
  return result;
}

const IGNORED: ThemeRecoveryResult = {
  ok: true,
  status: "ignored",
  liveRestored: false,
  persisted: false,
  skipped: true,
};

/** The change that page and window currently show */
let latest: LookWork | undefined;

/** A single change, from its turn to its end */
class LookWork {
  readonly #change: LookChange;
  readonly #context = getPrivateThemeSessionKey();
  #before: LookSnapshot | undefined;
  /** What this change has set */
  #choices: LookChoices = new Map();
  #window: ThemeDesktopValues = {};

  constructor(change: LookChange) {
    this.#change = change;
  }

  get #isCanceled(): boolean {
    return this.#change.signal?.aborted === true || !isPrivateThemeSessionCurrent(this.#context);
  }

  #throwIfCanceled(): void {
    if (this.#isCanceled) throw canceledRequestError();
  }

  async run(): Promise<LookResult> {
    this.#throwIfCanceled();
    const { look, onStep } = this.#change;
    const next = await look();
    this.#throwIfCanceled();
    if (!next) return { status: "unneeded" };
    const before = await takeLookSnapshot();
    this.#throwIfCanceled();

    const picture = await this.#storePicture(next);
    const choices = changedChoices(this.#choicesOf(next, picture?.value));
    const values = before.desktop && windowValues(next.updates.desktop, before.desktop);
    const window = values && before.desktop ? changedWindowValues(values, before.desktop) : {};
    if (!choices.size && !Object.keys(window).length) return { status: "unchanged", before };

    this.#before = before;
    latest = this;
    onStep?.({ name: "display" });
    this.#choices = choices;
    const saves = saveTogether(choices);
    // Otherwise other windows would show the new look, and perhaps its reversal, piece by piece.
    const { promise: ended, resolve: end } = Promise.withResolvers<void>();
    AppState.bookmarks.proc?.sync.notifyAfter?.(ended);
    try {
      onStep?.({ name: "desktop" });
      this.#window = window;
      await applyPrivateThemeDesktopUpdates(window);
      this.#throwIfCanceled();
      const isSaved = await this.#save(saves);
      return {
        status: "changed",
        isSaved,
        before,
        assets: report(picture?.isNew ? "stored" : "nothing-to-do", picture?.isNew ? [THEME_BACKGROUND_IMAGE_KEY] : []),
        display: { ...report(isSaved ? "persisted" : "waiting", [...choices.keys()]), persisted: isSaved },
        desktop: windowReport(before.desktop, Object.keys(window)),
      };
    } catch (error) {
      return await this.fail(error);
    } finally {
      end();
    }
  }

  async #storePicture({ updates }: NewLook): Promise<{ value: string; isNew: boolean } | undefined> {
    const { background } = updates.assets;
    if (!background) return undefined;
    this.#change.onStep?.({ name: "assets" });
    const picture = await assimilateThemeAssetUpdates(background);
    this.#throwIfCanceled();
    return picture;
  }

  #choicesOf({ selection, updates }: NewLook, picture: string | undefined): LookChoices {
    const choices = lookChoices(updates.display);
    if (picture) choices.set(THEME_BACKGROUND_IMAGE_KEY, picture);
    else if (hasExternalPicture(updates.display)) choices.set(THEME_BACKGROUND_IMAGE_KEY, undefined);
    return new Map([...choices, ...(selection ? selectionChoices(selection) : [])]);
  }

  /** Resolves with whether everything is saved. If it isn't, the rest is kept until the server can be reached. */
  async #save(saves: ReadonlyMap<unknown, Promise<SendResult>>): Promise<boolean> {
    const { onStep } = this.#change;
    const total = saves.size;
    onStep?.({ name: "saving", completed: 0, total });
    const results = await settle(saves, (completed) => onStep?.({ name: "saving", completed, total }));
    this.#throwIfCanceled();
    if (results === "waiting") {
      void this.#watch(saves);
      return false;
    }
    requireSaved(results);
    return true;
  }

  /** Reverts the look if the server refuses a part of it later. */
  async #watch(saves: ReadonlyMap<unknown, Promise<SendResult>>): Promise<void> {
    try {
      requireSaved(await Promise.all(saves.values()));
    } catch (error) {
      // The user has already chosen another look.
      if (latest !== this) return;
      const result = await this.fail(error);
      // The user was already told that the look had been applied.
      if (result.status === "failed") showHardMessage(result.error.message);
    }
  }

  /** Restores the previous look. Resolves with the result of the change. */
  async fail(reason: unknown): Promise<LookResult> {
    const isCanceled = this.#isCanceled || codeOf(reason) === REQUEST_CANCELED;
    const recovery = await this.#recoverDisplay();
    const desktopRecovery = await this.#recoverWindow();
    if (isCanceled) return { status: "canceled" };
    const error = reason instanceof Error ? reason : new Error(String(reason));
    return { status: "failed", error, ...(this.#before && { before: this.#before }), recovery, desktopRecovery };
  }

  async #recoverDisplay(): Promise<ThemeRecoveryResult> {
    const before = this.#before;
    if (!before) return IGNORED;
    if (!isPrivateThemeSessionCurrent(this.#context)) return { ...IGNORED, ok: false, status: "stale" };
    const { selection, updates } = lookFromSnapshot(before);
    const earlier = new Map([...lookChoices(updates.display), ...selectionChoices(selection ?? before.selection)]);
    // Leaves out what the server has refused, which is reverted already, and what the user has changed since.
    const own = [...this.#choices].filter(([key, value]) => looksSame(key, settingValue(key), value));
    const choices: LookChoices = new Map(own.map(([key]) => [key, earlier.get(key)]));
    this.#choices = new Map();
    const results = await settle(saveTogether(choices));
    const persisted = results !== "waiting" && results.every((result) => result === "saved");
    return {
      ok: persisted,
      status: "recovered",
      liveRestored: true,
      persisted,
      skipped: false,
      ...(!persisted && { error: "The earlier look could not be saved." }),
    };
  }

  async #recoverWindow(): Promise<ThemeRecoveryResult> {
    const before = this.#before?.desktop;
    const own = Object.entries(this.#window) as [keyof ThemeDesktopSettings, unknown][];
    this.#window = {};
    if (!before || !own.length) return IGNORED;
    try {
      // The window's settings belong to the device, so they are reverted even if the account was closed.
      const now = await getPrivateThemeDesktopSettings();
      const untouched = own.filter(([key, value]) => now?.[key] === value);
      await applyPrivateThemeDesktopUpdates(Object.fromEntries(untouched.map(([key]) => [key, before[key]])));
      return { ok: true, status: "recovered", liveRestored: true, persisted: true, skipped: false };
    } catch (error) {
      const message = error instanceof Error ? error.message : "The earlier look of the window could not be restored.";
      return { ok: false, status: "recovered", liveRestored: false, persisted: false, skipped: false, error: message };
    }
  }
}

function requireSaved(results: readonly SendResult[]): void {
  // The account was closed.
  if (results.includes("dropped")) throw canceledRequestError();
  if (results.includes("refused")) {
    throw new Error(lang("[[Dovenix’s server did not accept all of this look. =thlref]]"));
  }
}

const MESSAGES: Record<ThemeOperationResult["status"], string> = {
  applied: "The look was applied.",
  persisted: "The look was applied and saved.",
  waiting: "The look was applied, and is saved as soon as the server can be reached.",
  stored: "The theme's picture was stored.",
  "nothing-to-do": "Nothing had to be changed.",
  unsupported: "Desktop theme values were validated and ignored because this runtime is not the desktop app.",
};

function report(status: ThemeOperationResult["status"], keys: readonly string[]): ThemeOperationResult {
  return {
    ok: true,
    status,
    target: isPublicPage() ? "public" : "private",
    persisted: keys.length > 0,
    keys: [...keys].sort(),
    message: MESSAGES[status],
  };
}

function windowReport(before: ThemeDesktopSettings | undefined, keys: readonly string[]): ThemeOperationResult {
  const status = !before ? "unsupported" : keys.length ? "applied" : "nothing-to-do";
  return { ...report(status, keys), target: "desktop" };
}
