/** The global shortcut, which shows and hides the overlay from anywhere. */
import { app, BrowserWindow, globalShortcut, type WebContents } from "electron";
import type { HotkeyStatus } from "../../shared/desktop/index.ts";
import { IS_MAC, IS_WINDOWS, tDesktop } from "../core/index.ts";
import { toggleMainWindow } from "../overlay/index.ts";
import { isOnboardingNeeded, loadSettings } from "../settings/index.ts";

/** While the shortcut is held down, Windows repeats it, first after up to a second and then many times a second. */
const MAX_WAIT = 1200;
const REPEAT_TIME = 100;

/** The shortcut that is registered with the system, or "" */
let registeredHotkey = "";
/** Stops watching the page that is recording a new shortcut. */
let endRecording = () => {};

function status(accelerator: string, fault = ""): HotkeyStatus {
  return { success: fault === "", accelerator, message: fault && tDesktop(fault) };
}

function release(): void {
  if (registeredHotkey) globalShortcut.unregister(registeredHotkey);
  registeredHotkey = "";
}

let lastSent = 0;
let undecided: NodeJS.Timeout | undefined;

/** Shows or hides the overlay once per press, however long the keys are held down. */
function handlePress(): void {
  const pause = Date.now() - lastSent;
  lastSent = Date.now();
  clearTimeout(undecided);
  if (!IS_WINDOWS || pause < 0 || pause > MAX_WAIT) toggleMainWindow();
  // This is either a second press or the first one being held down; the next event will tell.
  else if (pause > REPEAT_TIME) undecided = setTimeout(() => registeredHotkey && toggleMainWindow(), REPEAT_TIME);
}

/** Asks the system. Shortcuts with unknown keys count as refused. */
function isAccepted(accelerator: string): boolean {
  try {
    return globalShortcut.register(accelerator, handlePress);
  } catch (error) {
    console.warn("The system doesn't support this keyboard shortcut.", error);
    return false;
  }
}

/** Registers this shortcut instead of the last one. If the system refuses it, there is none. */
export function registerHotkey(accelerator: string): HotkeyStatus {
  endRecording();
  release();
  if (!accelerator) return status(accelerator, "[[Choose a keyboard shortcut. =sjbchg]]");
  if (isAccepted(accelerator)) {
    registeredHotkey = accelerator;
    return status(accelerator);
  }
  return status(
    accelerator,
    IS_MAC
      ? "[[This keyboard shortcut is already being used by macOS or another app. =ekcmow]]"
      : "[[This keyboard shortcut is already being used by the system or another app. =hkuse2]]",
  );
}

/** Registers the stored shortcut, once the onboarding has been completed. */
export function registerStoredHotkey(): void {
  if (!isOnboardingNeeded()) registerHotkey(loadSettings().hotkey);
}

/** Whether the stored shortcut is registered, and otherwise the reason */
export function currentHotkeyStatus(): HotkeyStatus {
  const { hotkey } = loadSettings();
  if (!hotkey) return status(hotkey, "[[Choose a keyboard shortcut. =sjbchg]]");
  return status(hotkey, hotkey === registeredHotkey ? "" : "[[This keyboard shortcut is not active. =d8kgzq]]");
}

/**
 * Releases the shortcut while a page records a new one, so that pressing it does nothing else. If the page is closed
 * without registering one, the stored shortcut is registered again.
 */
export function suspendHotkeyRegistration(page: WebContents): HotkeyStatus {
  if (registeredHotkey) {
    release();
    const window = BrowserWindow.fromWebContents(page);
    const restore = () => void registerHotkey(loadSettings().hotkey);
    const restoreAfterNavigation = ({ isMainFrame }: { isMainFrame: boolean }) => {
      if (isMainFrame) restore();
    };
    page.on("did-start-navigation", restoreAfterNavigation);
    page.on("render-process-gone", restore);
    page.on("destroyed", restore);
    window?.on("hide", restore);
    endRecording = () => {
      endRecording = () => {};
      page.off("did-start-navigation", restoreAfterNavigation);
      page.off("render-process-gone", restore);
      page.off("destroyed", restore);
      window?.off("hide", restore);
    };
  }
  return currentHotkeyStatus();
}

/** Unregisters every global shortcut before the application quits. */
export function releaseShortcuts(): void {
  endRecording();
  registeredHotkey = "";
  // Before Electron is ready there are no shortcuts, and accessing them throws.
  if (app.isReady()) globalShortcut.unregisterAll();
}
