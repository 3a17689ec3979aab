/**
 * What has to be saved before the page goes: when its window closes, when we load it anew, when somebody signs out. Whoever
 * ends it asks here; who closes it from outside is held up.
 */
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { completeDesktopSaves } from "../../desktop/index.ts";
import { dropUnsaved, settleUnsaved, startSaves, type UnsavedOptions, unsavedCount } from "../state/index.ts";

/** Holds up the end of the page, for as long as it lives, when something would go with it. */
export function watchPageEnd(): void {
  window.addEventListener("beforeunload", (event) => {
    const settled = settleUnsaved();
    // A browser asks at once. The desktop application waits for the saves, and asks about what is left then.
    if (unsavedCount()) event.preventDefault();
    void settled.then(completeDesktopSaves);
  });
  // A screen that is left keeps nobody waiting: its saves go on without it.
  window.addEventListener("dovenix-before-route-change", () => void startSaves());
}

/** How often somebody who thinks about unsaved changes is relieved of that, because they are saved by now, in milliseconds. */
const LOOK_AGAIN = 500;

/** Waits for the saves, and asks about what is left then. Answers whether the page may go. */
export async function mayLeave(options?: UnsavedOptions): Promise<boolean> {
  if (!(await settleUnsaved(options))) return true;
  const saved = new AbortController();
  const timer = setInterval(() => unsavedCount(options) || saved.abort(), LOOK_AGAIN);
  const mayGo = await ask(
    lang("[[Some changes are not saved yet. =u6wn9k]]"),
    lang("[[Dovenix saves them as soon as it reaches its server. If you go now, they are lost. =syrest]]"),
    [
      { label: lang("[[Stay =h4sp2u]]"), value: false, primary: true },
      { label: lang("[[Discard Changes =q8xd3m]]"), value: true },
    ],
    saved.signal,
  );
  clearInterval(timer);
  if (saved.signal.aborted) return true;
  if (mayGo) dropUnsaved();
  return mayGo === true;
}
