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
const waiting = new Map<BrowserWindow, (hasHadTime?: boolean) => void>();

/** Called when a page has saved everything it could. */
export function completeSaves(window: BrowserWindow): void {
  saved.add(window);
  waiting.get(window)?.(true);
}

/** Waits for a page to save. Resolves with false if the wait was ended early. */
function pageHasSaved(window: BrowserWindow): Promise<boolean> {
  return new Promise((resolve) => {
    let hadTime = true;
    const end = (hasHadTime = false) => {
      hadTime &&= hasHadTime;
      clearTimeout(timer);
      timer = setTimeout(() => {
        waiting.delete(window);
        resolve(hadTime);
      }, RETRY_DELAY);
    };
    // The page may have finished before Electron reports that it doesn't want to close.
    let timer = setTimeout(end, saved.has(window) ? 0 : TIME_TO_SAVE, true);
    waiting.set(window, end);
  });
}

/** The open question: the windows that it is about, and whether the application quits if they may close */
let question: { readonly windows: Set<BrowserWindow>; quits: boolean } | undefined;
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
  const isOpen = question !== undefined;
  question ??= { windows: new Set(), quits: false };
  const asked = question;
  asked.windows.add(window);
  if (state.isQuitting) {
    asked.quits = true;
    // Until the user has answered, the application continues to run.
    cancelQuitting();
  }
  if (isOpen) return;
  let mayGo = false;
  try {
    mayGo = await ask();
  } finally {
    question = undefined;
  }
  if (!mayGo) {
    // Otherwise windows that are still saving would close after that.
    for (const stopWaiting of waiting.values()) stopWaiting();
    return;
  }
  for (const one of asked.windows) released.add(one);
  if (asked.quits) quit();
  else for (const one of asked.windows) if (!one.isDestroyed()) one.close();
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
    if (isSecondTry || stopWaiting || question) {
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
