/**
 * The bridge to the main process: a function for each member. Without a bridge, they return neutral values, so that
 * callers needn't check whether they run in the desktop application. If the main process fails, they reject, and the
 * caller has to handle that.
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

/** The window of the empty player has a smaller bridge, so members that its pages call may be missing. */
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

/** A function that can be used as an event listener, because the bridge refuses calls with an event as argument. */
function ending(end: Unsubscribe | undefined): Unsubscribe {
  return () => end?.();
}

/** The window's look when the page was loaded, or when the settings were last read */
export function getDesktopInitialAppearance(): DesktopWindowAppearance | null {
  return bridge()?.getInitialAppearance?.() ?? null;
}

/** Calls back whenever another page has changed the window's look. */
export function onDesktopAppearance(callback: (settings: DesktopSettings) => void): Unsubscribe {
  return bridge()?.onAppearance?.(callback) ?? (() => {});
}

/** The kind of manager window that contains the page; "" if there is none */
export function getDesktopWindowKind(): DesktopWindowKind | "" {
  return bridge()?.getWindowKind?.() ?? "";
}

/** Calls back whenever the overlay is shown, and immediately if it is visible now. */
export function onDesktopOverlayShown(callback: () => void): Unsubscribe {
  return ending(bridge()?.onOverlayShown?.(callback));
}

/** Calls back whenever the overlay starts to hide. */
export function onDesktopOverlayHiding(callback: () => void): Unsubscribe {
  return ending(bridge()?.onOverlayHiding?.(callback));
}

/** Prevents the page from being throttled while its window is hidden, or allows it again. */
export function setDesktopWorking(working: boolean): void {
  bridge()?.setWorking?.(working);
}

/** Reports that the page's show effect has ended. */
export function completeDesktopOverlayShow(): void {
  bridge()?.completeOverlayShow?.();
}

/** Reports that the page's hide effect has ended. */
export function completeDesktopOverlayHide(): void {
  bridge()?.completeOverlayHide?.();
}

/** Reports that the page, which wasn't ready to close, has saved what it could. */
export function completeDesktopSaves(): void {
  bridge()?.completeSaves?.();
}

/** The settings of the desktop application on this device */
export function getDesktopSettings(): Promise<DesktopSettings | null> {
  return ask(null, (desktop) => desktop.getSettings());
}

/** Changes some of these settings. */
export function setDesktopSettings(updates: Partial<DesktopSettings>): Promise<SettingsAnswer | null> {
  return ask(null, (desktop) => desktop.setSettings(updates));
}

/** Version and kind of this build of the application */
export async function readDesktopBuildInfo(): Promise<DesktopBuildInfo | null> {
  return (await bridge()?.getBuildInfo?.()) ?? null;
}

/** The state of the application's update */
export function getDesktopUpdateState(): Promise<DesktopUpdateState | null> {
  return ask(null, (desktop) => desktop.getUpdateState());
}

/** Calls back whenever the state of the update has changed. */
export function onDesktopUpdateState(callback: (state: DesktopUpdateState) => void): Unsubscribe {
  return ending(bridge()?.onAppUpdateState?.(callback));
}

/** Downloads and installs the newest version. Resolves with whether the application is about to restart. */
export async function upgradeDesktopApp(): Promise<boolean> {
  return (await ask(null, (desktop) => desktop.upgradeApp()))?.started ?? false;
}

/** Installs the update that has been downloaded. */
export function installDesktopUpdate(): Promise<boolean> {
  return ask(false, (desktop) => desktop.installPreparedUpdate());
}

/** Checks for a new version now. */
export function checkDesktopUpdates(): Promise<UpdateCheckResult | null | undefined> {
  return ask(null, (desktop) => desktop.checkForUpdates());
}

/** Whether the global shortcut is active, and if not, why */
export function getDesktopHotkeyStatus(): Promise<HotkeyStatus | null> {
  return ask(null, (desktop) => desktop.getHotkeyStatus());
}

/** The active global shortcut with the platform's names for keys; "" if there is none */
export async function getDesktopHotkeyLabel(): Promise<string> {
  try {
    const status = await getDesktopHotkeyStatus();
    return status?.success ? platformAccelerator(status.accelerator) : "";
  } catch (error) {
    console.warn("The desktop shortcut could not be read.", error);
    return "";
  }
}

/** Opens a web address in the browser that the user has chosen. Resolves with whether that worked. */
export function openDesktopExternalUrl(address: string): Promise<boolean> {
  return ask(false, (desktop) => desktop.openExternalUrl(address));
}

/** Reports what is searched for in this window. The player may be in another one. */
export function setDesktopMediaSearch(search: ManagerMediaSearch): void {
  bridge()?.setManagerMediaSearch?.(search);
}

/** Calls back with what another window searches for while this one has the player; null if there is no search. */
export function onDesktopMediaSearch(callback: (search: ManagerMediaSearch | null) => void): Unsubscribe {
  return ending(bridge()?.onManagerMediaSearch?.(callback));
}

/** Makes the small player window follow the pointer. */
export function dragDesktopMediaWindow(phase: "start" | "move" | "end"): void {
  bridge()?.dragMediaWindow?.(phase);
}

/** Lets the user select a browser. */
export function chooseDesktopBrowser(): Promise<BrowserChoice | null> {
  return ask(null, (desktop) => desktop.chooseBrowser());
}

/** Repeats the choices of the first start. */
export function runDesktopSettingsAction(): Promise<boolean> {
  return ask(false, (desktop) => desktop.openOnboarding());
}

/** Reports when the account was created. The main process uses that to decide whether to offer automatic updates. */
export function sendDesktopStartupValue(userCreatedAt: unknown): Promise<AutoUpdateAnswer | null> {
  return ask(null, (desktop) => desktop.maybePromptAutoUpdates(userCreatedAt));
}
