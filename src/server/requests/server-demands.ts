/**
 * Answers by which the server ends the work in this page: it has to reload, or a newer version has to be installed
 * first. Check every answer here before using it.
 */
import type { Answer, SyncEvent } from "../../../shared/protocol/index.ts";
import { codeOf, readAnswer } from "../../core/errors/index.ts";
import { reloadPage } from "../../core/routing/index.ts";
import { AppState, storeUnsaved, unsavedCount, waitForSaves } from "../state/index.ts";
import { mayLeave } from "./leaving.ts";
import { invalidateAccountRequests, setPageEnding, stopAccount } from "./request-guard.ts";
import { reportFailure } from "./request-services.ts";

/** Whether an answer says that the page's data is outdated */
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

/** Ends the account's work and reloads the page, once, as soon as nothing would be lost. */
export function reloadForRefresh(): void {
  if (AppState.bookmarks.unloading || isWaiting) return;
  if (unsavedCount()) void reloadOnceSaved();
  else reload();
}

async function reloadOnceSaved(): Promise<void> {
  isWaiting = true;
  setPageEnding(true);
  try {
    await waitForSaves();
    // What can't be saved now stays on the device for the next start. The user may still be typing.
    for (let tries = 0; tries < 3 && unsavedCount(); tries++) await storeUnsaved();
    // If the user chooses to stay, the server's next answer leads here again.
    if (!unsavedCount() || (await mayLeave({ longest: 0 }))) reload();
  } finally {
    isWaiting = false;
    setPageEnding(false);
  }
}

/**
 * Reloads the page if a part of it no longer exists, because the server has the files of a newer version. `entry` is
 * the page's first script, whose name changes with any other.
 */
export function reloadWhenOutdated(entry: string): void {
  window.addEventListener("vite:preloadError", async () => {
    const answer = await fetch(entry, { method: "HEAD", cache: "no-store" }).catch(() => undefined);
    if (answer?.status !== 404) return;
    // If the account has been closed, there is nothing to save and nothing to return to.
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

/** Returns the answer, given as text or as a record, if it says that this version is too old, and null otherwise. */
export function parseClientUpdateRequired(body: unknown): Answer | null {
  const answer = readAnswer(body);
  return codeOf(answer) === "client_update_required" ? (answer as Answer) : null;
}

/** Stops all requests of an account and tells the user to update this version. */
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
