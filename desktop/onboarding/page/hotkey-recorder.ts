/** The button in the onboarding page that shows the global shortcut and records another one. */
import { acceleratorKeys, DEFAULT_SETTINGS } from "../../../shared/desktop/index.ts";
import { HotkeyRecorder } from "../../../src/core/shortcuts/index.ts";
import { part } from "./part.ts";
import { showStatus } from "./status-line.ts";
import { showText, translate } from "./texts.ts";

export const DEFAULT_HOTKEY: string = DEFAULT_SETTINGS.hotkey;

/** Sets up the button, which first shows the default shortcut. */
export function bindHotkeyRecorder(): HotkeyRecorder {
  const button = part("hotkeyButton");
  const register = async () =>
    // The settings in the answer are ignored, because the page may contain newer choices.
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
