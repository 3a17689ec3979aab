/** Answers what pages ask through the bridge, after making sure that it is one of our own pages that asks. */
import { type IpcMainInvokeEvent, ipcMain } from "electron";
import type { DovenixDesktop } from "../src/desktop/bridge.ts";
import type { SettingsAnswer } from "../src/desktop/records.ts";
import { chooseBrowser } from "./browser-choice.ts";
import { getDesktopBuildInfo } from "./build-info.ts";
import { REQUESTS, type RequestName, requestChannel } from "./channels.ts";
import { openExternalUrl } from "./external-links.ts";
import { closeOnboarding, completeOnboarding, createOnboardingWindow } from "./onboarding-window.ts";
import { isDesktopAppUrl, isSafeDesktopWindowUrl } from "./page-addresses.ts";
import { getProtectedValue, removeProtectedValue, setProtectedValue } from "./protected-store.ts";
import { loadSettings, saveSettings } from "./settings.ts";
import type { SettingsInput } from "./settings-rules.ts";
import { shellOperations } from "./shell-operations.ts";
import { isWindowAvailable, state } from "./state.ts";

/** What a page sends may be anything, whatever the bridge's types say. */
type Handler<Name extends RequestName> = (
  ...sent: unknown[]
) => Awaited<ReturnType<DovenixDesktop[Name]>> | ReturnType<DovenixDesktop[Name]>;

function text(value: unknown): string {
  if (typeof value !== "string") throw new TypeError("A text was expected.");
  return value;
}

/** The settings that a page may change. It can't name a program that outside links start: that takes the dialog. */
function settingsFromPage(sent: unknown): SettingsInput {
  if (typeof sent !== "object" || sent === null) return {};
  const { browserPath, ...updates } = sent as SettingsInput;
  return browserPath === "" ? { ...updates, browserPath } : updates;
}

function changeSettings(updates: SettingsInput): SettingsAnswer {
  const previous = loadSettings();
  const settings = saveSettings({ ...previous, ...updates });
  const hotkeyStatus = shellOperations.registerHotkey(settings.hotkey);
  for (const window of [state.mainWindow, state.windowedWindow]) {
    if (isWindowAvailable(window)) shellOperations.applyDesktopAppearanceToWindow(window, settings);
  }
  if (settings.desktopOverlaySize !== previous.desktopOverlaySize) shellOperations.resetOverlayWindowBounds();
  return { settings, hotkeyStatus };
}

const handlers: { [Name in RequestName]: Handler<Name> } = {
  getBuildInfo: getDesktopBuildInfo,
  getSettings: loadSettings,
  setSettings: (updates) => changeSettings(settingsFromPage(updates)),
  chooseBrowser,
  completeOnboarding: (choices) => completeOnboarding(settingsFromPage(choices)),
  openOnboarding: () => {
    createOnboardingWindow({ fromSettings: true });
    return true;
  },
  closeOnboarding: () => {
    closeOnboarding();
    return true;
  },
  openExternalUrl,
  getProtectedValue: (name) => getProtectedValue(text(name)),
  setProtectedValue: (name, value) => setProtectedValue(text(name), text(value)),
  removeProtectedValue: (name) => removeProtectedValue(text(name)),
};

/** Requests for secrets, which the onboarding page has no business with. */
const APP_PAGES_ONLY: ReadonlySet<RequestName> = new Set([
  "getProtectedValue",
  "setProtectedValue",
  "removeProtectedValue",
]);

/** Whether the request comes from the main frame of one of our windows, and that frame shows a page of ours. */
export function isTrustedSender(event: Pick<IpcMainInvokeEvent, "sender" | "senderFrame">, name: RequestName): boolean {
  const windows = [state.mainWindow, state.windowedWindow, state.onboardingWindow];
  if (!windows.some((window) => isWindowAvailable(window) && window.webContents === event.sender)) return false;
  const frame = event.senderFrame;
  if (!frame || frame.parent) return false;
  return APP_PAGES_ONLY.has(name) ? isDesktopAppUrl(frame.url) : isSafeDesktopWindowUrl(frame.url);
}

/** Registers the answers to all requests. */
export function registerPageRequests(): void {
  for (const name of REQUESTS) {
    const handler: (...sent: unknown[]) => unknown = handlers[name];
    ipcMain.handle(requestChannel(name), (event, ...sent: unknown[]) => {
      if (!isTrustedSender(event, name)) throw new Error("This page may not ask for that.");
      return handler(...sent);
    });
  }
}
