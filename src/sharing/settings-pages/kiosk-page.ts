/** "Kiosk": a collection on a public screen: how it is locked, and what it does while nobody uses it */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { ShortcutRecorder } from "../../core/shortcuts/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  addButtonRow,
  addSettingsField,
  addSettingsGroup,
  addSettingsRow,
  addSwitchRow,
  drawKeys,
  installXyselect,
  makeElement,
  makeGlyph,
  makeSettingsButton,
} from "../../core/ui/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import {
  account,
  applyCollectionSettings,
  followSetting,
  isKioskMode,
  isOn,
  saveSetting,
  settingValue,
} from "../../server/state/index.ts";
import { setLockdown, UNLOCK_SHORTCUT, unlockShortcutOf } from "../visitors/index.ts";
import { addChoice, addNumber, addSettingSwitch, addTextSetting } from "./setting-lines.ts";

const AUTOMATIC = "kiosk.autoActivate";
const STORED = "kiosk.enabled";
const MODIFIERS: ReadonlySet<string> = new Set(["Alt", "AltGraph", "Control", "Meta", "Shift"]);
const WARNING = "m21.7 18-8-14a2 2 0 0 0-3.5 0l-8 14A2 2 0 0 0 4 21h16a2 2 0 0 0 1.7-3M12 9v4M12 17h.01";

export function mountKioskPage(body: HTMLElement, signal: AbortSignal): void {
  installXyselect();
  addLockdown(addSettingsGroup(body), body, signal);
  addVisitorSwitches(addSettingsGroup(body, "[[What visitors can do =cstvis]]"), signal);
  addIdleSettings(addSettingsGroup(body, "[[When nobody is there =cstidl]]"), signal);
}

/** Whether the switch for lockdown is on: the page is locked now, or whenever it loads. */
function isLockdownOn(): boolean {
  return isOn(settingValue(AUTOMATIC)) || isKioskMode();
}

function addLockdown(group: HTMLElement, body: HTMLElement, signal: AbortSignal): void {
  const text = {
    name: "[[Enable lockdown =kio091]]",
    hint: "[[Hides settings, sharing, account controls, and header actions. Use the unlock shortcut to get back to settings. =kio066]]",
  };
  const lockdown = addSwitchRow(group, "kioskLockdown", text);
  const fields = makeElement("div", "lockdownFields");
  group.append(fields);
  const show = (isLocked = isLockdownOn()) => {
    q(lockdown).xyselect("value", isLocked ? 1 : 0, true);
    fields.hidden = !isLocked;
  };
  const change = async (isWanted: boolean) => {
    show(isWanted);
    if (isWanted) recorder.classList.add("attention");
    else if (isOn(settingValue(AUTOMATIC))) {
      await saveSetting(AUTOMATIC, undefined);
      // The change was refused, so the page will still be locked for the next visitor, and the switch stays on.
      if (signal.aborted || isOn(settingValue(AUTOMATIC))) return show();
    }
    void saveSetting(STORED, undefined);
    setLockdown(isWanted);
    show();
  };
  q(lockdown).xyselect({ cols: 2, done: (place) => void change(place === 1) });

  const warning = makeElement("p", "costNote");
  const warningText =
    "[[Lockdown hides the settings gear and other controls. Confirm the unlock shortcut before using Auto activate so you can escape the locked view. =kio095]]";
  warning.append(makeGlyph(WARNING), makeElement("span", "", lang(warningText)));
  fields.append(warning);
  const recorder = addShortcut(fields, signal);
  addPassword(fields, body, signal);
  addAutomatic(fields, show, signal);
  const now = {
    name: "[[Activate Lockdown =kio086]]",
    hint: "[[Starts Lockdown mode now for previewing the locked public display. =kio079]]",
  };
  addButtonRow(fields, now, {
    label: "[[Activate now =kio085]]",
    press() {
      document.querySelector<HTMLElement>("#settingClose")?.click();
      setLockdown(true);
    },
  });
  // The page may have been unlocked in the meantime.
  body.addEventListener("activated", () => show(), { signal });
  followSetting(AUTOMATIC, () => show(), signal);
}

/**
 * Adds the switch that locks the page whenever it loads. Turning it on asks for confirmation, because administrators
 * can lock themselves out.
 */
function addAutomatic(holder: HTMLElement, changed: () => void, signal: AbortSignal): void {
  const text = {
    name: "[[Auto activate =kio015]]",
    hint: "[[Lockdown mode starts automatically when this public Collection loads. =kio067]]",
  };
  const control = addSwitchRow(holder, "kioskAutoActivate", text);
  const show = () => q(control).xyselect("value", isOn(settingValue(AUTOMATIC)) ? 1 : 0, true);
  const change = async (isWanted: boolean) => {
    if (isWanted && !(await isLockMeant())) return show();
    const isSaved = await saveSetting(AUTOMATIC, isWanted ? 1 : 0);
    if (signal.aborted || !isSaved) return undefined;
    void saveSetting(STORED, isWanted ? 1 : undefined);
    if (isWanted) setLockdown(true);
    changed();
    return undefined;
  };
  q(control).xyselect({ cols: 2, done: (place) => void change(place === 1) });
  followSetting(AUTOMATIC, show, signal);
}

async function isLockMeant(): Promise<boolean> {
  const text =
    "[[Auto activate hides the settings gear every time this public Collection loads. <b>Only the unlock shortcut can open settings again.</b> Continue? =kio082]]";
  // Questions can't contain markup.
  const message = lang(text).replace(/<\/?b>/g, "");
  const isMeant = await ask(lang("[[Beware! This feature can lock you out. =kio083]]"), message, [
    { label: lang("[[Cancel =b4995d]]"), value: false },
    { label: lang("[[Continue =cstcon]]"), value: true, primary: true },
  ]);
  return isMeant === true;
}

/** Adds the button for recording the shortcut that unlocks the page. */
function addShortcut(holder: HTMLElement, signal: AbortSignal): HTMLElement {
  const button = makeElement("button", "shortcutRecorder captureFocus");
  button.type = "button";
  button.id = "kioskShortcut";
  const purpose = "[[Keyboard shortcut that exits Lockdown mode and opens settings for an administrator. =kio069]]";
  const { hint, name } = addSettingsRow(holder, { name: "[[Unlock shortcut =kio017]]", hint: purpose }, button);
  name.id = "kioskShortcutName";
  button.setAttribute("aria-labelledby", `${name.id} ${button.id}`);
  hint.className = "settingsStatus";
  hint.role = "status";
  const say = (text: string, isError = false) => {
    hint.textContent = lang(text);
    hint.classList.toggle("error", isError);
  };
  const show = () => {
    const isRecording = recorder.isRecording;
    const keys = String(settingValue("kiosk.shortcut") || UNLOCK_SHORTCUT)
      .split("+")
      .map((key) => (key === "Control" ? "Ctrl" : key));
    button.classList.toggle("recording", isRecording);
    button.ariaPressed = String(isRecording);
    drawKeys(button, isRecording ? [] : keys, lang("[[Press keys now =d6a2d6]]"));
  };
  const recorder = new ShortcutRecorder(
    button,
    {
      show(isRecording) {
        say(isRecording ? "[[Press a modifier and a key. =d6a2d7]]" : purpose);
        show();
      },
      take(event) {
        if (MODIFIERS.has(event.key)) return;
        const shortcut = unlockShortcutOf(event);
        if (!shortcut) {
          say(
            "[[Press Control, Command or Alt with a letter or digit that the browser doesn’t use itself. =cstkey]]",
            true,
          );
          return;
        }
        void saveSetting("kiosk.shortcut", shortcut);
        recorder.end();
      },
    },
    signal,
  );
  button.addEventListener("animationend", () => button.classList.remove("attention"));
  followSetting("kiosk.shortcut", show, signal);
  return button;
}

/** Adds the field for the password that unlocking requires. It is sent, but never returned by the server. */
function addPassword(holder: HTMLElement, body: HTMLElement, signal: AbortSignal): void {
  const field = makeElement("input");
  Object.assign(field, { type: "password", autocomplete: "new-password", maxLength: 200, id: "kioskPassword" });
  const element = addSettingsField(holder, "[[Unlock password =cstpwd]]", field);
  const status = makeElement("p", "settingsStatus");
  status.role = "status";
  const remove = makeSettingsButton({ label: "[[Remove password =shrpwr]]", press: () => save("") });
  const line = makeElement("div", "settingsRow passwordStatus");
  line.append(status, remove);
  element.after(line);

  const show = () => {
    const hasPassword = isOn(account.settings.kiosk["passwordSet"]);
    status.textContent = lang(
      hasPassword
        ? "[[A password is set. =cstpws]]"
        : "[[No password: anyone who knows the shortcut can unlock the page. =cstpwn]]",
    );
    if (!hasPassword && document.activeElement === remove) field.focus({ preventScroll: true });
    remove.hidden = !hasPassword;
  };
  const save = async (password: string) => {
    field.readOnly = remove.disabled = true;
    try {
      const post = { password, sync: () => account.sync };
      const options = { sync: "collection kiosk password", appliesEvents: true };
      const { settings } = await callProcedure("web_feed_kiosk_password", post, options);
      applyCollectionSettings(settings);
      field.value = "";
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      showHardMessage(lang("[[The password could not be saved. Nothing has changed. =shrpwf]]"));
    } finally {
      field.readOnly = remove.disabled = false;
    }
    show();
  };
  field.addEventListener("change", () => void (field.value && save(field.value)), { signal });
  body.addEventListener("activated", show, { signal });
  show();
}

function addVisitorSwitches(group: HTMLElement, signal: AbortSignal): void {
  const switches = [
    [
      "kiosk.disableEditing",
      "[[Disable editing =kio093]]",
      "[[Disables editing controls on this public Collection, even when the viewer is logged in and has write access. =kio094]]",
    ],
    [
      "kiosk.lockSearch",
      "[[Hide access bar search =kio016]]",
      "[[Hides the search field in the public access bar while Lockdown mode is active. Lockdown also hides the settings gear, so keep the unlock shortcut available for URL customization. =kio068]]",
    ],
    [
      "kiosk.whiteLabel",
      "[[Enable white label =kio092]]",
      "[[Hides Dovenix public chrome: logo, account button, sharing, and save-to-bookmarks. Settings stays available to administrators. =kio088]]",
    ],
    [
      "kiosk.actionLabels",
      "[[Show action labels =kio041]]",
      "[[Short labels beside the remaining action icons in Lockdown mode. =kio078]]",
    ],
  ] as const;
  for (const [setting, name, hint] of switches) addSettingSwitch(group, setting, { name, hint }, signal);
}

const SECONDS = {
  "30": "[[30 seconds =kio030]]",
  "60": "[[1 minute =kio031]]",
  "300": "[[5 minutes =kio032]]",
  "900": "[[15 minutes =kio033]]",
  "1800": "[[30 minutes =kio039]]",
};

function addIdleSettings(group: HTMLElement, signal: AbortSignal): void {
  const { 30: halfMinute, 60: minute, 300: five, 900: fifteen, 1800: halfHour } = SECONDS;
  const reset = {
    name: "[[Idle reset =kio029]]",
    hint: "[[Starting view returns after the selected amount of inactivity. =kio071]]",
  };
  const shortTimes = { "30": halfMinute, "60": minute, "300": five, "900": fifteen };
  addChoice(group, "kiosk.idleReset", reset, { "0": "[[Off =b724ea]]", ...shortTimes }, signal);
  const dim = {
    name: "[[Dim screen =kio034]]",
    hint: "[[Darkens the display after visitors stop interacting with it. =kio072]]",
  };
  addSettingSwitch(group, "kiosk.dimEnabled", dim, signal);
  const dimAfter = {
    name: "[[Dim after =kio035]]",
    hint: "[[Time before the display dims after inactivity. =kio073]]",
  };
  addChoice(group, "kiosk.dimAfter", dimAfter, shortTimes, signal);
  addNumber(group, "kiosk.dimLevel", "[[Dim amount =kio036]]", { most: 95, standard: 50, unit: "%" }, signal);
  const attract = {
    name: "[[Attract screen =kio037]]",
    hint: "[[Idle screen with logo, wordmark, and message after inactivity. =kio075]]",
  };
  addSettingSwitch(group, "kiosk.attractEnabled", attract, signal);
  const attractAfter = {
    name: "[[Attract after =kio038]]",
    hint: "[[Time before the attract screen appears after inactivity. =kio076]]",
  };
  const longTimes = { "60": minute, "300": five, "900": fifteen, "1800": halfHour };
  addChoice(group, "kiosk.attractAfter", attractAfter, longTimes, signal);
  const message = {
    name: "[[Attract message =kio040]]",
    hint: "[[Message shown on the attract screen while the display is idle. =kio077]]",
  };
  addTextSetting(group, "kiosk.attractMessage", message, 140, signal);
}
