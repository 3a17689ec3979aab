/**
 * The bridge to the main process as pages call it: a function for each member that answers a neutral value where there
 * is no bridge, so that no caller has to ask first whether it runs in the desktop application. What fails on the other
 * side rejects, and is the caller's to handle.
 */

import {
  type AutoUpdateAnswer,
  type BrowserChoice,
  type DesktopBuildInfo,
  type DesktopSettings,
  type DesktopUpdateState,
  type DesktopWindowAppearance,
  type DesktopWindowKind,
  type DovenixDesktop,
  type HotkeyStatus,
  type ManagerMediaSearch,
  platformAccelerator,
  type SettingsAnswer,
  type Unsubscribe,
  type UpdateCheckResult,
} from "../../shared/desktop/index.ts";

/** The empty player's window has a smaller bridge: members that pages call there too may be missing. */
function bridge(): Partial<DovenixDesktop> | undefined {
  return globalThis.dovenixDesktop;
}

async function ask<Answer, Neutral>(
  neutral: Neutral,
  request: (bridge: DovenixDesktop) => Promise<Answer>,
): Promise<Answer | Neutral> {
  const { dovenixDesktop } = globalThis;
  return dovenixDesktop ? request(dovenixDesktop) : neutral;
}

/** As a function that may be given to anybody: the bridge refuses calls that bring an event along. */
function ending(end: Unsubscribe | undefined): Unsubscribe {
  return () => end?.();
}

/** The window's look as it was at the page's start, or after the last settings answer. */
export function getDesktopInitialAppearance(): DesktopWindowAppearance | null {
  return bridge()?.getInitialAppearance?.() ?? null;
}

/** Calls back whenever another page has changed how the window looks. */
export function onDesktopAppearance(callback: (settings: DesktopSettings) => void): Unsubscribe {
  return bridge()?.onAppearance?.(callback) ?? (() => {});
}

/** In which kind of manager window the page runs, if it does in any. */
export function getDesktopWindowKind(): DesktopWindowKind | "" {
  return bridge()?.getWindowKind?.() ?? "";
}

/** Calls back whenever the overlay is shown, and at once when it already is. */
export function onDesktopOverlayShown(callback: () => void): Unsubscribe {
  return ending(bridge()?.onOverlayShown?.(callback));
}

/** Calls back whenever the overlay starts to hide. */
export function onDesktopOverlayHiding(callback: () => void): Unsubscribe {
  return ending(bridge()?.onOverlayHiding?.(callback));
}

/** Has the page go on at full pace while its window is hidden, or no longer. */
export function setDesktopWorking(working: boolean): void {
  bridge()?.setWorking?.(working);
}

/** Tells that the page's show effect is over. */
export function completeDesktopOverlayShow(): void {
  bridge()?.completeOverlayShow?.();
}

/** Tells that the page's hide effect is over. */
export function completeDesktopOverlayHide(): void {
  bridge()?.completeOverlayHide?.();
}

/** Tells that the page, which wasn't ready to close, has saved what it could. */
export function completeDesktopSaves(): void {
  bridge()?.completeSaves?.();
}

/** The settings of the desktop application on this device. */
export function getDesktopSettings(): Promise<DesktopSettings | null> {
  return ask(null, (desktop) => desktop.getSettings());
}

/** Changes some of these settings. */
export function setDesktopSettings(updates: Partial<DesktopSettings>): Promise<SettingsAnswer | null> {
  return ask(null, (desktop) => desktop.setSettings(updates));
}

/** Which build of the application this is. */
export async function readDesktopBuildInfo(): Promise<DesktopBuildInfo | null> {
  return (await bridge()?.getBuildInfo?.()) ?? null;
}

/** How far the application's update is. */
export function getDesktopUpdateState(): Promise<DesktopUpdateState | null> {
  return ask(null, (desktop) => desktop.getUpdateState());
}

/** Calls back whenever that has changed. */
export function onDesktopUpdateState(callback: (state: DesktopUpdateState) => void): Unsubscribe {
  return ending(bridge()?.onAppUpdateState?.(callback));
}

/** Downloads and installs the newest version; answers whether the application is about to start anew. */
export async function upgradeDesktopApp(): Promise<boolean> {
  return (await ask(null, (desktop) => desktop.upgradeApp()))?.started ?? false;
}

/** Installs the update that has been downloaded. */
export function installDesktopUpdate(): Promise<boolean> {
  return ask(false, (desktop) => desktop.installPreparedUpdate());
}

/** Looks for a newer version now. */
export function checkDesktopUpdates(): Promise<UpdateCheckResult | null | undefined> {
  return ask(null, (desktop) => desktop.checkForUpdates());
}

/** Whether the global shortcut is active, and if not, why. */
export function getDesktopHotkeyStatus(): Promise<HotkeyStatus | null> {
  return ask(null, (desktop) => desktop.getHotkeyStatus());
}

/** The active global shortcut with the platform's own key names; the empty text when there is none. */
export async function getDesktopHotkeyLabel(): Promise<string> {
  try {
    const status = await getDesktopHotkeyStatus();
    return status?.success ? platformAccelerator(status.accelerator) : "";
  } catch (error) {
    console.warn("The desktop shortcut could not be read.", error);
    return "";
  }
}

/** Opens a web address in the browser that the user chose; answers whether it did. */
export function openDesktopExternalUrl(address: string): Promise<boolean> {
  return ask(false, (desktop) => desktop.openExternalUrl(address));
}

/** Tells what is searched for in this window, for the player that may be in another one. */
export function setDesktopMediaSearch(search: ManagerMediaSearch): void {
  bridge()?.setManagerMediaSearch?.(search);
}

/** Calls back with what another window searches for while the player is in this one; with null when there is nothing. */
export function onDesktopMediaSearch(callback: (search: ManagerMediaSearch | null) => void): Unsubscribe {
  return ending(bridge()?.onManagerMediaSearch?.(callback));
}

/** Has the small player window follow the pointer. */
export function dragDesktopMediaWindow(phase: "start" | "move" | "end"): void {
  bridge()?.dragMediaWindow?.(phase);
}

/** Lets the user choose that browser. */
export function chooseDesktopBrowser(): Promise<BrowserChoice | null> {
  return ask(null, (desktop) => desktop.chooseBrowser());
}

/** Runs the first choices once more. */
export function runDesktopSettingsAction(): Promise<boolean> {
  return ask(false, (desktop) => desktop.openOnboarding());
}

/** Tells when the account was made: with it the main process decides whether to offer automatic updates. */
export function sendDesktopStartupValue(userCreatedAt: unknown): Promise<AutoUpdateAnswer | null> {
  return ask(null, (desktop) => desktop.maybePromptAutoUpdates(userCreatedAt));
}
