/**
 * Asks before words are lost. A page that holds what the server hasn't confirmed doesn't let its window close; then the
 * user says whether it stays, and the whole application with it, or goes without them.
 */
import type { BrowserWindow } from "electron";
import { tDesktop } from "../core/index.ts";
import { showMessageBox } from "../overlay/index.ts";
import { state } from "../state.ts";
import { quit } from "../windows/index.ts";
import { takeBackQuitting } from "./quitting.ts";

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
  window.on("close", (event) => {
    closing = event;
  });
  window.webContents.on("will-prevent-unload", (event) => {
    if (released.has(window)) {
      event.preventDefault();
      return;
    }
    // Otherwise the page is only about to go elsewhere, and stays as it wants to.
    const isClosing = closing && !closing.defaultPrevented;
    closing = undefined;
    if (isClosing) void askAbout(window);
  });
}
