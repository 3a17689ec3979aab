/** The line for the shortcut that opens and closes the form for new bookmarks within the window */
import {
  formatShortcut,
  getAddHelperShortcut,
  isZoomShortcut,
  loadAddHelperShortcut,
  type ShortcutConflict,
  ShortcutRecorder,
  saveAddHelperShortcut,
  shortcutConflict,
  shortcutFromEvent,
} from "../../../core/shortcuts/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addSettingsRow, drawKeys, makeElement, type SettingsRow } from "../../../core/ui/index.ts";
import { getDesktopWindowKind } from "../../../desktop/index.ts";
import { isPublicPage } from "../../../server/state/index.ts";

const PURPOSE = "[[Opens or closes Add Helper =ahs002]]";

const CONFLICTS: Readonly<Record<ShortcutConflict, string>> = {
  search: "[[That shortcut is already used for Search. Try another combination. =ahs009]]",
  navigation: "[[That key is already used for Dovenix navigation. Try another combination. =ahs00a]]",
  kiosk: "[[That shortcut is already used to leave kiosk mode. Try another combination. =ahs00b]]",
  "desktop-toggle": "[[That shortcut already shows and hides Dovenix. Try another combination. =ahs00c]]",
};

const MODIFIERS: ReadonlySet<string> = new Set(["Alt", "AltGraph", "Control", "Meta", "Shift"]);

/** Why these keys can't be used as the shortcut, or "" */
function refusal(shortcut: string): string {
  if (!shortcut) return "[[Press Control, Command, or Alt with another key. =ahs007]]";
  if (isZoomShortcut(shortcut)) {
    return "[[That shortcut is reserved for browser zoom. Try another combination. =ahs008]]";
  }
  const conflict = shortcutConflict(shortcut);
  return conflict && CONFLICTS[conflict];
}

/** In a browser, which has no page for the application, this line is among the options. */
export const formShortcutRow: SettingsRow = {
  page: "config",
  group: "help",
  place: 20,
  isShown: () => getDesktopWindowKind() === "" && !isPublicPage(),
  mount: (holder, signal) => void addFormShortcut(holder, signal),
};

export async function addFormShortcut(group: HTMLElement, signal: AbortSignal): Promise<void> {
  const button = makeElement("button", "shortcutRecorder captureFocus");
  button.type = "button";
  button.id = "addHelperShortcutRecorder";
  const { hint, name } = addSettingsRow(group, { name: "[[New bookmark =apnewb]]", hint: PURPOSE }, button);
  name.id = "addHelperShortcutName";
  hint.className = "settingsStatus";
  hint.role = "status";
  button.setAttribute("aria-labelledby", `${name.id} ${button.id}`);

  const say = (text: string, isError = false) => {
    hint.textContent = lang(text);
    hint.classList.toggle("error", isError);
  };
  const show = (isRecording: boolean) => {
    button.classList.toggle("recording", isRecording);
    button.ariaPressed = String(isRecording);
    drawKeys(button, isRecording ? [] : formatShortcut(getAddHelperShortcut()), lang("[[Press keys now =d6a2d6]]"));
  };
  const take = async (event: KeyboardEvent) => {
    // The user is still pressing the modifiers of a shortcut.
    if (MODIFIERS.has(event.key)) return;
    const shortcut = shortcutFromEvent(event);
    const fault = refusal(shortcut);
    if (fault) {
      say(fault, true);
      return;
    }
    try {
      await saveAddHelperShortcut(shortcut);
      recorder.end();
    } catch (error) {
      console.error("Could not save the local Add Helper shortcut.", error);
      say("[[The shortcut could not be saved. Please try again. =ahs00d]]", true);
    }
  };
  const recorder = new ShortcutRecorder(
    button,
    {
      show(isRecording) {
        say(isRecording ? "[[Press a modifier and a key. =d6a2d7]]" : PURPOSE);
        show(isRecording);
      },
      take,
    },
    signal,
  );

  show(false);
  try {
    await loadAddHelperShortcut();
    if (!recorder.isRecording) show(false);
  } catch (error) {
    console.error("The shortcut for adding could not be read.", error);
    say("[[Your shortcut could not be read. This is the default one. =ahs00e]]", true);
  }
}
