/** The button of the onboarding page that shows the global shortcut and records another one. */

import { acceleratorKeys, DEFAULT_SETTINGS } from "../../../shared/desktop/index.ts";
import { HotkeyRecorder } from "../../../src/core/shortcuts/index.ts";
import { part } from "./part.ts";
import { showStatus } from "./status-line.ts";
import { showText, translate } from "./texts.ts";

export const DEFAULT_HOTKEY: string = DEFAULT_SETTINGS.hotkey;

/** Binds the button, which begins with the default. */
export function bindHotkeyRecorder(): HotkeyRecorder {
  const button = part("hotkeyButton");
  const register = async () =>
    // Nothing else of the answer counts: the page may hold choices that are newer than the stored ones.
    (await globalThis.dovenixDesktop?.registerHotkey?.(recorder.hotkey))?.hotkeyStatus;
  const recorder: HotkeyRecorder = new HotkeyRecorder(button, {
    works: "[[Shortcut saved. =74h4ea]]",
    show(isRecording) {
      button.classList.toggle("recording", isRecording);
      showText(part("hotkeyLabel"), isRecording ? "[[Press a new shortcut =mzpayw]]" : "[[Current shortcut =d6a20d]]");
      const keys = acceleratorKeys(recorder.hotkey).map(translate).join(" + ");
      showText(part("hotkeyValue"), isRecording ? "[[Waiting... =d60tmq]]" : keys);
    },
    say: (text, isError) => showStatus(part("hotkeyStatus"), text, isError),
    store: register,
    restore: register,
  });
  recorder.hotkey = DEFAULT_HOTKEY;
  return recorder;
}
