/**
 * On a Mac, users have to allow the application to receive media keys. This tip is shown once, when they first pin the
 * player.
 */
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";

function report(error: unknown): void {
  console.warn("[media center] Could not access media key settings.", error);
}

/** Shows the tip if it is due and `isWanted` still returns true. */
export async function showMediaKeyTip(isWanted: () => boolean, restoreFocus: () => void): Promise<void> {
  const bridge = globalThis.dovenixDesktop;
  if (!isWanted() || !bridge?.takeMediaKeyTip) return;
  let name: string | null;
  try {
    name = await bridge.takeMediaKeyTip();
  } catch (error) {
    report(error);
    return;
  }
  if (!name || !isWanted()) return;
  const words = lang(
    "[[To let $1 respond to the media keys, allow it under Accessibility in the system settings. =mckey2]]",
  ).replace("$1", () => name);
  const openSettings = () => {
    restoreFocus();
    bridge.openMediaKeySettings?.().catch(report);
  };
  q("body").prompt(words, {
    title: lang("[[Media keys =mckey1]]"),
    buttons: [
      [lang("[[Not now =capnot]]"), restoreFocus, "close", "cancel", "dark"],
      [lang("[[Open settings =mckey3]]"), openSettings, "close", "submit"],
    ],
  });
}
