/**
 * Saves everything before the page ends: when its window is closed, when we reload it, or when the user signs out. Code
 * that ends the page calls `mayLeave` first; closing the window from outside asks for confirmation.
 */
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { completeDesktopSaves } from "../../desktop/index.ts";
import { discardUnsaved, startSaves, type UnsavedOptions, unsavedCount, waitForSaves } from "../state/index.ts";
import { outlivePage } from "./request.ts";

/** Asks for confirmation when the page is closed with unsaved changes. */
export function watchPageEnd(): void {
  window.addEventListener("beforeunload", (event) => {
    // Safari cancels other requests if the user leaves before the server has received them.
    outlivePage(true);
    const settled = waitForSaves();
    // Browsers ask immediately. The desktop application first waits for the saves, and only asks if something is left.
    if (unsavedCount()) event.preventDefault();
    void settled.then(() => {
      outlivePage(false);
      completeDesktopSaves();
    });
  });
  // Phones close pages without the event above.
  window.addEventListener("pagehide", () => {
    outlivePage(true);
    void startSaves();
  });
  window.addEventListener("pageshow", () => outlivePage(false));
  // Leaving a screen doesn't wait: its saves continue without it.
  window.addEventListener("dovenix-before-route-change", () => void startSaves());
}

/**
 * How often to check whether everything has been saved while the question is open, in milliseconds. Then it closes by
 * itself.
 */
const CHECK_INTERVAL = 500;

/** Waits for the saves, and asks the user if something is left. Resolves with whether the page may be closed. */
export async function mayLeave(options?: UnsavedOptions): Promise<boolean> {
  if (!(await waitForSaves(options))) return true;
  const saved = new AbortController();
  const timer = setInterval(() => unsavedCount(options) || saved.abort(), CHECK_INTERVAL);
  const mayGo = await ask(
    lang("[[Some changes are not saved yet. =u6wn9k]]"),
    lang("[[Dovenix will save them as soon as it can reach its server. If you leave now, they will be lost. =syrest]]"),
    [
      { label: lang("[[Stay =h4sp2u]]"), value: false, primary: true },
      { label: lang("[[Discard Changes =q8xd3m]]"), value: true },
    ],
    saved.signal,
  );
  clearInterval(timer);
  if (saved.signal.aborted) return true;
  if (mayGo) discardUnsaved();
  return mayGo === true;
}
