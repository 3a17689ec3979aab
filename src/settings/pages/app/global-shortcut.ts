/** The line of the shortcut that shows and hides the application from everywhere. */
import { acceleratorKeys, type DesktopSettings, type HotkeyStatus } from "../../../../shared/desktop/index.ts";
import { HotkeyRecorder } from "../../../core/shortcuts/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addSettingsRow, drawKeys, makeElement, makeGlyph } from "../../../core/ui/index.ts";

const CROSS = "M18 6 6 18M6 6l12 12";
const WORKS = "[[Works from every program. =apwrks]]";
const NO_SHORTCUT = "[[No shortcut =apnosc]]";

export interface GlobalShortcut {
  show(hotkey: string): void;
  showStatus(status: HotkeyStatus | undefined): void;
}

/** `save` changes desktop settings and answers how the shortcut stands after that. */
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
        const keys = isRecording ? [] : acceleratorKeys(recorder.hotkey).map(lang);
        drawKeys(button, keys, lang(isRecording ? "[[Press keys now =d6a2d6]]" : NO_SHORTCUT));
        clear.hidden = isRecording || !recorder.hotkey;
      },
      say(text, isError = false) {
        // With nothing to say, it stands as it does at most times.
        hint.textContent = lang(text || (recorder.hotkey && WORKS));
        hint.classList.toggle("error", isError);
      },
      store: (hotkey) => save({ hotkey }),
      // Saving registers the stored one again.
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
