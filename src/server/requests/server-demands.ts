/**
 * The demands of the server that end the work of an account in this page: to load the page anew, and to install a newer
 * version first. Whoever reads an answer asks here before it uses it.
 */

import type { Answer, SyncEvent } from "../../../shared/protocol/index.ts";
import { codeOf, readAnswer } from "../../core/errors/index.ts";
import { reloadPage } from "../../core/routing/index.ts";
import { AppState, unsavedCount } from "../state/index.ts";
import { mayLeave } from "./leaving.ts";
import { invalidateAccountRequests, notePageEnding, stopAccount } from "./request-guard.ts";
import { reportFailure } from "./request-services.ts";

/** Whether an answer says that the page can't go on with what it has loaded. */
export function isRefreshRequired(answer: unknown): boolean {
  if (typeof answer !== "object" || answer === null) return false;
  const { refresh_required, updateSync } = answer as { refresh_required?: unknown; updateSync?: unknown };
  return refresh_required === true || (Array.isArray(updateSync) && updateSync.some(isRefreshEvent));
}

function isRefreshEvent({ event_action, key, table, value }: SyncEvent): boolean {
  return (
    table === "users" &&
    event_action === "edit" &&
    key === "refresh" &&
    Number.isSafeInteger(value) &&
    Number(value) >= 0
  );
}

let isWaiting = false;

/** Ends the account's work and loads the page anew, once, as soon as nothing gets lost with it. */
export function reloadForRefresh(): void {
  if (AppState.bookmarks.unloading || isWaiting) return;
  if (unsavedCount()) void reloadOnceSaved();
  else reload();
}

async function reloadOnceSaved(): Promise<void> {
  isWaiting = true;
  notePageEnding(true);
  try {
    // Whoever wants to stay is asked again with the server's next answer.
    if (await mayLeave()) reload();
  } finally {
    isWaiting = false;
    notePageEnding(false);
  }
}

/**
 * Loads the page anew when a part of it can't be had any more because the server has the files of another version by now. `entry` is the
 * page's first script: its name changes with any other.
 */
export function followNewerFiles(entry: string): void {
  window.addEventListener("vite:preloadError", async () => {
    const answer = await fetch(entry, { method: "HEAD", cache: "no-store" }).catch(() => undefined);
    if (answer?.status !== 404) return;
    // Whoever has left an account has nothing to save, and no screen to go on to.
    if (AppState.bookmarks.unloading) reloadPage();
    else reloadForRefresh();
  });
}

function reload(): void {
  const state = AppState.bookmarks;
  if (state.unloading) return;
  state.unloading = true;
  try {
    invalidateAccountRequests(state.hash ?? "");
    state.setUnloading?.();
  } finally {
    reloadPage();
  }
}

/** The answer, given as text or record, if it says that this version is too old; otherwise null. */
export function parseClientUpdateRequired(body: unknown): Answer | null {
  const answer = readAnswer(body);
  return codeOf(answer) === "client_update_required" ? (answer as Answer) : null;
}

/** Ends all work of an account and tells the user that this version has to be updated. */
export function stopForClientUpdate(demand: Answer, hash = AppState.bookmarks.hash ?? ""): void {
  if (!stopAccount(hash)) return;
  const state = AppState.bookmarks;
  const endpoint = state.url?.();
  state.unloading = true;
  try {
    state.setUnloading?.();
  } catch (error) {
    reportFailure("The account could not be left:", error);
  }
  import("./client-update-notice.ts")
    .then(({ showClientUpdateRequired }) => {
      // Another account may have been opened in the meantime.
      if (state.unloading && state.url?.() === endpoint) return showClientUpdateRequired(demand.error);
      return undefined;
    })
    .catch((error) => reportFailure("Could not display the required client update.", error));
}
