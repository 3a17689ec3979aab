/** Saves settings. A choice that doesn't reach the server goes out again by itself, as long as its account is open. */
import type { PostOf, SettingName } from "../../../shared/protocol/index.ts";
import { callProcedure, createReadGuard, ProcedureError } from "../requests/index.ts";
import { AppState, announceAccountChange, registerUnsaved, saveAgainLater } from "../state/index.ts";
import { SAVE } from "./post-to-account.ts";

/** The last choices that the server hasn't answered. */
const unanswered = new Map<SettingName, number | string>();

/**
 * Saves a setting that the page has changed already, after the earlier choices of the same one. The user is told of a failure,
 * unless `tells` is false.
 */
export function saveSetting(name: SettingName, value: number | string, { tells = true } = {}): void {
  void announceAccountChange("settings", { name, value }, true);
  void post(name, value, tells);
}

async function post(name: SettingName, value: number | string, tells: boolean): Promise<void> {
  const visit = createReadGuard();
  const sync = () => AppState.bookmarks.sync;
  const options = { sync: name, takesEvents: true, ...(tells && { failureCategory: SAVE }) };
  unanswered.delete(name);
  try {
    await callProcedure(name, { sync, value } as PostOf<SettingName>, options);
  } catch (error) {
    // The request path has told people, where they are to know.
    if (!(error instanceof ProcedureError) || error.isFinal || !visit.isCurrent()) return;
    unanswered.set(name, value);
    saveAgainLater();
  }
}

/** Has the page wait for them, for as long as it lives. */
export function installSettingSaves(): void {
  const holder = {
    count: () => unanswered.size,
    save: () => Promise.all([...unanswered].map(([name, value]) => post(name, value, false))),
    drop: () => unanswered.clear(),
  };
  registerUnsaved(holder, new AbortController().signal);
  AppState.bookmarks.setUnloading!(holder.drop);
}
