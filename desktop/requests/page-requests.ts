/** Answers requests that pages send through the bridge, after checking that they come from our own pages. */
import { ipcMain, type WebContents } from "electron";
import {
  channelOf,
  type DovenixDesktop,
  REQUESTS,
  type RequestName,
  type SettingsAnswer,
  type SettingsInput,
} from "../../shared/desktop/index.ts";
import { getDesktopBuildInfo } from "../core/index.ts";
import { currentHotkeyStatus, registerHotkey, suspendHotkeyRegistration } from "../hotkey/index.ts";
import { closeOnboarding, completeOnboarding } from "../onboarding/index.ts";
import {
  completeMainWindowHide,
  completeMainWindowShow,
  resetOverlayWindowBounds,
  setFileChooserOpen,
} from "../overlay/index.ts";
import { managerFromEvent, openExternalUrl, windowFromEvent } from "../pages/index.ts";
import { completeSaves } from "../quitting/index.ts";
import {
  getProtectedValue,
  loadSettings,
  removeProtectedValue,
  saveSettings,
  setProtectedValue,
} from "../settings/index.ts";
import { state } from "../state.ts";
import {
  applyUpdateSettings,
  checkForUpdates,
  getUpdateController,
  getUpdateState,
  maybePromptForAutomaticUpdates,
  upgradeApp,
} from "../updates/index.ts";
import { applyDesktopAppearance, createOnboardingWindow } from "../windows/index.ts";
import { chooseBrowser } from "./browser-choice.ts";
import { captureThemeAuthoringScreenshot } from "./theme-authoring-screenshot.ts";

/** Pages can send anything, regardless of the bridge's types. */
type Handler<Name extends RequestName> = (
  sent: unknown[],
  page: WebContents,
) => Awaited<ReturnType<DovenixDesktop[Name]>> | ReturnType<DovenixDesktop[Name]>;

function text(value: unknown): string {
  if (typeof value !== "string") throw new TypeError("A string was expected.");
  return value;
}

/**
 * Returns the settings that a page may change. It can't set the program that opens external links, which requires the
 * dialog.
 */
function settingsFromPage(sent: unknown): SettingsInput {
  if (typeof sent !== "object" || sent === null) return {};
  const { browserPath, ...updates } = sent as SettingsInput;
  return browserPath === "" ? { ...updates, browserPath } : updates;
}

function changeSettings(updates: SettingsInput, page: WebContents): SettingsAnswer {
  const previous = loadSettings();
  const settings = saveSettings({ ...previous, ...updates });
  const hotkeyStatus = registerHotkey(settings.hotkey);
  applyDesktopAppearance(settings, page);
  if (settings.desktopOverlaySize !== previous.desktopOverlaySize) resetOverlayWindowBounds();
  applyUpdateSettings(previous, settings);
  return { settings, hotkeyStatus };
}

/** The shortcut is stored even if the system refuses it, because the next start tries it again. */
function changeHotkey(accelerator: string): SettingsAnswer {
  const settings = saveSettings({ ...loadSettings(), hotkey: accelerator });
  return { settings, hotkeyStatus: registerHotkey(settings.hotkey) };
}

const handlers: { [Name in RequestName]: Handler<Name> } = {
  getBuildInfo: getDesktopBuildInfo,
  getSettings: loadSettings,
  setSettings: ([updates], page) => changeSettings(settingsFromPage(updates), page),
  getUpdateState,
  checkForUpdates: () => checkForUpdates({ forcePrompt: true }),
  upgradeApp,
  installPreparedUpdate: () => getUpdateController().install(),
  maybePromptAutoUpdates: ([userCreatedAt]) => maybePromptForAutomaticUpdates(userCreatedAt),
  registerHotkey: ([accelerator]) => changeHotkey(text(accelerator)),
  suspendHotkeyRegistration: (_sent, page) => suspendHotkeyRegistration(page),
  getHotkeyStatus: currentHotkeyStatus,
  chooseBrowser,
  completeOnboarding: ([choices]) => completeOnboarding(settingsFromPage(choices)),
  openOnboarding: () => {
    createOnboardingWindow({ fromSettings: true });
    return true;
  },
  closeOnboarding: () => {
    closeOnboarding();
    return true;
  },
  openExternalUrl: ([address]) => openExternalUrl(address),
  captureThemeAuthoringScreenshot,
  getProtectedValue: ([name]) => getProtectedValue(text(name)),
  setProtectedValue: ([name, value]) => setProtectedValue(text(name), text(value)),
  removeProtectedValue: ([name]) => removeProtectedValue(text(name)),
};

/** Requests for secrets, which the onboarding page doesn't need */
const MANAGERS_ONLY: ReadonlySet<RequestName> = new Set([
  "getProtectedValue",
  "setProtectedValue",
  "removeProtectedValue",
]);

/** Registers the handlers of all requests, and of notices about the overlay's effects and about file dialogs. */
export function registerPageRequests(): void {
  for (const name of REQUESTS) {
    const handler: (sent: unknown[], page: WebContents) => unknown = handlers[name];
    ipcMain.handle(channelOf(name), (event, ...sent: unknown[]) => {
      const window = MANAGERS_ONLY.has(name) ? managerFromEvent(event) : windowFromEvent(event);
      if (!window) throw new Error("This page may not ask for that.");
      return handler(sent, event.sender);
    });
  }
  for (const [name, complete] of [
    ["completeOverlayShow", completeMainWindowShow],
    ["completeOverlayHide", completeMainWindowHide],
  ] as const) {
    ipcMain.on(channelOf(name), (event) => {
      const window = windowFromEvent(event);
      if (window && window === state.mainWindow) complete();
    });
  }
  ipcMain.on(channelOf("completeSaves"), (event) => {
    const window = windowFromEvent(event);
    if (window) completeSaves(window);
  });
  ipcMain.on(channelOf("setFileChooserOpen"), (event, isOpen) => {
    if (windowFromEvent(event)) setFileChooserOpen(event.sender, isOpen === true);
  });
  ipcMain.on(channelOf("setWorking"), (event, isWorking) => {
    if (managerFromEvent(event)) event.sender.setBackgroundThrottling(isWorking !== true);
  });
}
