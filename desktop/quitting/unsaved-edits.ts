/**
 * Asks before unsaved changes are lost. If a page has changes that the server hasn't confirmed, its window doesn't
 * close, and the page gets some time to save. If something is still unsaved then, the user decides whether to stay or
 * to close anyway.
 */
import { type BrowserWindow, session } from "electron";
import { tDesktop } from "../core/index.ts";
import { showMessageBox } from "../overlay/index.ts";
import { state } from "../state.ts";
import { quit } from "../windows/index.ts";
import { cancelQuitting } from "./quitting.ts";

/** How long a page may take to save, in milliseconds. It stops earlier by itself, unless it hangs. */
const TIME_TO_SAVE = 6000;
/** Before this, Electron is still busy with the window that didn't close. */
const RETRY_DELAY = 100;

/** Windows whose pages have finished saving since they were told to close */
const saved = new WeakSet<BrowserWindow>();
/** Ends the wait for a page. The argument tells whether it had the full time. */
const waiting = new WeakMap<BrowserWindow, (hasHadTime?: boolean) => void>();

/** Called when a page has saved everything it could. */
export function completeSaves(window: BrowserWindow): void {
  saved.add(window);
  waiting.get(window)?.(true);
}

/** Waits for a page to save. Resolves with false if the wait was ended early. */
function pageHasSaved(window: BrowserWindow): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (hasHadTime = false) => {
      clearTimeout(timer);
      waiting.delete(window);
      setTimeout(resolve, RETRY_DELAY, hasHadTime);
    };
    // The page may have finished before Electron reports that it doesn't want to close.
    const timer = setTimeout(end, saved.has(window) ? 0 : TIME_TO_SAVE, true);
    waiting.set(window, end);
  });
}

/** The windows that the current question is about; undefined if there is none */
let asked: Set<BrowserWindow> | undefined;
/** Windows that may close with unsaved changes */
const released = new WeakSet<BrowserWindow>();

async function ask(): Promise<boolean> {
  const { response } = await showMessageBox({
    type: "warning",
    buttons: [tDesktop("[[Stay =h4sp2u]]"), tDesktop("[[Discard Changes =q8xd3m]]")],
    defaultId: 0,
    cancelId: 0,
    message: tDesktop("[[Some changes are not saved yet. =u6wn9k]]"),
    detail: tDesktop("[[Dovenix will save them if it stays open. If you close it now, they will be lost. =t2vy7c]]"),
  });
  return response === 1;
}

/** Asks a single question for all pages, because several may have unsaved changes when the application quits. */
async function askAbout(window: BrowserWindow): Promise<void> {
  if (asked) {
    asked.add(window);
    return;
  }
  const windows = new Set([window]);
  asked = windows;
  const wasQuitting = state.isQuitting;
  // Until the user has answered, the application continues to run.
  if (wasQuitting) cancelQuitting();
  let mayGo = false;
  try {
    mayGo = await ask();
  } finally {
    asked = undefined;
  }
  if (!mayGo) return;
  for (const one of windows) released.add(one);
  if (wasQuitting) quit();
  else for (const one of windows) if (!one.isDestroyed()) one.close();
}

/** Watches a window as long as it exists. */
export function watchUnsavedEdits(window: BrowserWindow): void {
  let closing: { readonly defaultPrevented: boolean } | undefined;
  let isSecondTry = false;
  window.on("close", (event) => {
    closing = event;
    if (!isSecondTry) saved.delete(window);
  });
  // Otherwise the last data that the page has stored would be written some seconds later, when the application may have
  // ended.
  const writeStorage = () => session.defaultSession.flushStorageData();
  window.on("closed", writeStorage);
  // When the user logs out, Windows ends the application without closing its windows.
  window.on("query-session-end", writeStorage);
  window.webContents.on("will-prevent-unload", (event) => {
    if (released.has(window)) {
      event.preventDefault();
      return;
    }
    // Otherwise the page is only navigating, and decides by itself.
    const isClosing = closing && !closing.defaultPrevented;
    closing = undefined;
    if (!isClosing) return;
    const stopWaiting = waiting.get(window);
    // Closing the window a second time means that the user doesn't want to wait.
    if (isSecondTry || stopWaiting) {
      isSecondTry = false;
      stopWaiting?.();
      void askAbout(window);
      return;
    }
    const wasQuitting = state.isQuitting;
    void pageHasSaved(window).then((isWanted) => {
      if (!isWanted || window.isDestroyed()) return;
      isSecondTry = true;
      if (wasQuitting) quit();
      else window.close();
    });
  });
}
