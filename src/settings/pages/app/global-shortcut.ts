/** The line for the global shortcut that shows and hides the application */
import { acceleratorKeys, type DesktopSettings, type HotkeyStatus } from "../../../../shared/desktop/index.ts";
import { HotkeyRecorder } from "../../../core/shortcuts/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addSettingsRow, drawKeys, makeElement, makeGlyph } from "../../../core/ui/index.ts";

const CROSS = "M18 6 6 18M6 6l12 12";
const WORKS = "[[Works in every program. =apwrks]]";
const NO_SHORTCUT = "[[No shortcut =apnosc]]";

export interface GlobalShortcut {
  show(hotkey: string): void;
  showStatus(status: HotkeyStatus | undefined): void;
}

/** `save` changes desktop settings, and resolves with the resulting state of the shortcut. */
export function addGlobalShortcut(
  group: HTMLElement,
  save: (updates: Partial<DesktopSettings>) => Promise<HotkeyStatus | undefined>,
  signal: AbortSignal,
): GlobalShortcut {
  const clear = makeElement("button", "shortcutClear iconButton small captureFocus basic-tooltip");
  clear.type = "button";
  clear.dataset["title"] = clear.ariaLabel = lang(NO_SHORTCUT);
  clear.append(makeGlyph(CROSS));
  const button = makeElement("button", "shortcutRecorder captureFocus");
  button.type = "button";
  button.id = "desktopHotkeyRecorder";
  const { hint, name } = addSettingsRow(
    group,
    { name: "[[Show and hide Dovenix =apshow]]", hint: WORKS },
    clear,
    button,
  );
  name.id = "desktopHotkeyName";
  hint.id = "desktopHotkeyStatus";
  hint.className = "settingsStatus";
  hint.role = "status";
  button.setAttribute("aria-labelledby", `${name.id} ${button.id}`);

  const recorder: HotkeyRecorder = new HotkeyRecorder(
    button,
    {
      works: WORKS,
      show(isRecording) {
        button.classList.toggle("recording", isRecording);
        const keys = isRecording ? [] : acceleratorKeys(recorder.hotkey);
        drawKeys(button, keys, lang(isRecording ? "[[Press keys now =d6a2d6]]" : NO_SHORTCUT));
        clear.hidden = isRecording || !recorder.hotkey;
      },
      say(text, isError = false) {
        // Without a message, shows the usual hint.
        hint.textContent = lang(text || (recorder.hotkey && WORKS));
        hint.classList.toggle("error", isError);
      },
      store: (hotkey) => save({ hotkey }),
      // Saving registers the stored shortcut again.
      restore: () => save({}),
    },
    signal,
  );
  clear.addEventListener("click", () => {
    void recorder.store("");
    button.focus();
  });
  return {
    show(hotkey) {
      recorder.hotkey = hotkey;
      recorder.render();
    },
    showStatus: (status) => recorder.showStatus(status),
  };
}
