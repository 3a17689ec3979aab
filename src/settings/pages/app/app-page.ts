/**
 * The page for the desktop application: its shortcuts, its window, the browser for links, and updates. These settings
 * belong to the device and are stored by the main process; only reduced motion is a setting of the account.
 */
import "./app-page.css";
import type { DesktopSettings, SettingsAnswer } from "../../../../shared/desktop/index.ts";
import { showHardMessage } from "../../../core/notices/index.ts";
import { lang } from "../../../core/texts/index.ts";
import {
  addButtonRow,
  addSettingsGroup,
  addSwitchRow,
  SETTINGS_PAGE_PLACES,
  type SettingsPage,
} from "../../../core/ui/index.ts";
import {
  chooseDesktopBrowser,
  getDesktopHotkeyStatus,
  getDesktopInitialAppearance,
  getDesktopSettings,
  getDesktopWindowKind,
  runDesktopSettingsAction,
  setDesktopSettings,
} from "../../../desktop/index.ts";
import { announceAccountChange, bindSwitch } from "../../../server/state/index.ts";
import { PAGE_ICONS } from "../page-icons.ts";
import { addFormShortcut } from "./form-shortcut.ts";
import { addGlobalShortcut } from "./global-shortcut.ts";
import { addOutsideBrowser } from "./outside-browser.ts";
import { bindOverlaySizeButtons } from "./overlay-size.ts";
import { addUpdates } from "./updates.ts";
import { bindDesktopAppearanceControls } from "./window-background.ts";

function mount(body: HTMLElement, signal: AbortSignal): void {
  /** Increases with each change of the look, so that an earlier answer doesn't revert it. */
  let looks = 0;

  /** Shows that a change couldn't be stored, and restores the stored value. */
  const showFailure = async (error: unknown) => {
    console.error("The desktop settings could not be changed.", error);
    showHardMessage(lang("[[Dovenix could not save this setting. Your previous choice is still active. =fri008]]"));
    const stored = await getDesktopSettings().catch(() => null);
    if (stored && !signal.aborted) show(stored);
  };
  const store = async (updates: Partial<DesktopSettings>): Promise<SettingsAnswer | null> => {
    try {
      return await setDesktopSettings(updates);
    } catch (error) {
      await showFailure(error);
      return null;
    }
  };
  const saveDesktopSettings = async (updates: Partial<DesktopSettings>): Promise<SettingsAnswer | null> => {
    const answer = await store(updates);
    if (answer && !signal.aborted) {
      show(answer.settings);
      shortcut.showStatus(answer.hotkeyStatus);
    }
    return answer;
  };
  const saveDesktopAppearance = async (updates: Partial<DesktopSettings>): Promise<void> => {
    const look = ++looks;
    const settings = (await store(updates))?.settings;
    if (!settings || signal.aborted) return;
    if (look === looks) showDesktopAppearance(settings);
    await announceAccountChange("windowLook", { settings }, true);
  };

  const shortcuts = addSettingsGroup(body, "[[Shortcuts =apshct]]");
  const shortcut = addGlobalShortcut(
    shortcuts,
    // If it couldn't be stored, the old shortcut may still be inactive.
    async (updates) =>
      ((await saveDesktopSettings(updates))?.hotkeyStatus ?? (await getDesktopHotkeyStatus())) || undefined,
    signal,
  );
  void addFormShortcut(shortcuts, signal);

  const window = addSettingsGroup(body, "[[Window =apwind]]");
  const showOverlaySize = bindOverlaySizeButtons(window, async (updates) => (await store(updates))?.settings);
  const showDesktopAppearance = bindDesktopAppearanceControls(window, saveDesktopAppearance);
  bindSwitch(
    addSwitchRow(window, "desktopReducedMotion", { name: "[[Reduce motion =stmoti]]" }),
    "reducedMotion",
    {},
    signal,
  );

  const showBrowser = addOutsideBrowser(addSettingsGroup(body, "[[Links =aplink]]"), {
    useDefault: () => saveDesktopSettings({ browserMode: "default", browserPath: "" }),
    async choose() {
      try {
        const choice = await chooseDesktopBrowser();
        if (choice) showBrowser(choice.settings);
      } catch (error) {
        await showFailure(error);
      }
    },
  });
  const updates = addUpdates(addSettingsGroup(body, "[[Updates =d6a217]]"), saveDesktopSettings, signal);
  addButtonRow(
    addSettingsGroup(body),
    { name: "[[First start =apfrst]]", hint: "[[Shows the introduction again. =apintr]]" },
    { label: "[[Show =apshwi]]", press: () => runDesktopSettingsAction() },
  );

  const show = (settings: DesktopSettings) => {
    shortcut.show(settings.hotkey);
    showBrowser(settings);
    showOverlaySize(settings);
    showDesktopAppearance(settings);
    updates.show(settings);
  };
  document.addEventListener("dovenix:desktop-appearance", ({ detail }) => showDesktopAppearance(detail.appearance), {
    signal,
  });

  const refreshDesktopSettingsPage = async () => {
    // Shows the current look before the settings have been loaded.
    const appearance = getDesktopInitialAppearance();
    if (appearance) showDesktopAppearance(appearance);
    const settings = await getDesktopSettings();
    if (!settings || signal.aborted) return;
    show(settings);
    await updates.refresh();
    const status = await getDesktopHotkeyStatus();
    if (status && !signal.aborted) shortcut.showStatus(status);
  };
  body.addEventListener("activated", () => void refreshDesktopSettingsPage());
  // Another window or the onboarding may have changed the settings.
  globalThis.addEventListener("focus", () => body.checkVisibility() && void refreshDesktopSettingsPage(), { signal });
}

export const appPage: SettingsPage = {
  name: "desktop",
  place: SETTINGS_PAGE_PLACES.desktop,
  label: "[[App =d6a202]]",
  icon: PAGE_ICONS.desktop,
  isShown: () => getDesktopWindowKind() !== "",
  mount,
};
