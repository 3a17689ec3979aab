/**
 * Asks before words are lost. A page that holds what the server hasn't confirmed doesn't let its window close: it gets some time
 * to save. What is left then is up to the user, who stays, with the whole application, or goes without it.
 */
import { type BrowserWindow, session } from "electron";
import { tDesktop } from "../core/index.ts";
import { showMessageBox } from "../overlay/index.ts";
import { state } from "../state.ts";
import { quit } from "../windows/index.ts";
import { takeBackQuitting } from "./quitting.ts";

/** How long a page gets to save, in milliseconds. It gives up sooner by itself, unless it hangs. */
const TIME_TO_SAVE = 6000;
/** Sooner the platform is still busy with the window that didn't close. */
const AGAIN_AFTER = 100;

/** Windows whose pages have saved what they could since they were told to close. */
const saved = new WeakSet<BrowserWindow>();
/** Ends the wait for a page; told whether it has had its time. */
const waiting = new WeakMap<BrowserWindow, (hasHadTime?: boolean) => void>();

/** The window's page has saved what it could. */
export function completeSaves(window: BrowserWindow): void {
  saved.add(window);
  waiting.get(window)?.(true);
}

/** Gives a page its time. Resolves with false when somebody has ended the wait. */
function pageHasSaved(window: BrowserWindow): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (hasHadTime = false) => {
      clearTimeout(timer);
      waiting.delete(window);
      setTimeout(resolve, AGAIN_AFTER, hasHadTime);
    };
    // Its word may have come before the platform's that it doesn't want to close.
    const timer = setTimeout(end, saved.has(window) ? 0 : TIME_TO_SAVE, true);
    waiting.set(window, end);
  });
}

/** The windows that the open question is about; nothing while there is none. */
let asked: Set<BrowserWindow> | undefined;
/** Windows whose pages may go with what they hold. */
const released = new WeakSet<BrowserWindow>();

async function ask(): Promise<boolean> {
  const { response } = await showMessageBox({
    type: "warning",
    buttons: [tDesktop("[[Stay =h4sp2u]]"), tDesktop("[[Discard Changes =q8xd3m]]")],
    defaultId: 0,
    cancelId: 0,
    message: tDesktop("[[Some changes are not saved yet. =u6wn9k]]"),
    detail: tDesktop("[[Dovenix saves them while it stays open. If it closes now, they are lost. =t2vy7c]]"),
  });
  return response === 1;
}

/** One question for all pages: when the application quits, several of them may hold something. */
async function askAbout(window: BrowserWindow): Promise<void> {
  if (asked) {
    asked.add(window);
    return;
  }
  const windows = new Set([window]);
  asked = windows;
  const wasQuitting = state.isQuitting;
  // The application runs on whatever the answer is, until there is one.
  if (wasQuitting) takeBackQuitting();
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

/** Follows a window for as long as it lives. */
export function keepUnsavedEdits(window: BrowserWindow): void {
  let closing: { readonly defaultPrevented: boolean } | undefined;
  let isSecondTry = false;
  window.on("close", (event) => {
    closing = event;
    if (!isSecondTry) saved.delete(window);
  });
  // What the page has stored last would otherwise be written some seconds later, and the application may be gone by then.
  const writeStorage = () => session.defaultSession.flushStorageData();
  window.on("closed", writeStorage);
  // Windows ends the application with the session, without closing its windows.
  window.on("query-session-end", writeStorage);
  window.webContents.on("will-prevent-unload", (event) => {
    if (released.has(window)) {
      event.preventDefault();
      return;
    }
    // Otherwise the page is only about to go elsewhere, and stays as it wants to.
    const isClosing = closing && !closing.defaultPrevented;
    closing = undefined;
    if (!isClosing) return;
    const stopWaiting = waiting.get(window);
    // Whoever closes the window once more has no more patience.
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
