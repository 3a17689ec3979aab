/** The global shortcut, which shows and hides the overlay wherever the user is. */
import { app, BrowserWindow, globalShortcut, type WebContents } from "electron";
import type { HotkeyStatus } from "../../shared/desktop/index.ts";
import { IS_MAC, IS_WINDOWS, tDesktop } from "../core/index.ts";
import { toggleMainWindow } from "../overlay/index.ts";
import { isOnboardingNeeded, loadSettings } from "../settings/index.ts";

/** Windows sends a shortcut that is held again after up to a second, and from then on many times a second. */
const LONGEST_WAIT = 1200;
const REPEAT_TIME = 100;

/** The shortcut that the system sends us, "" when there is none. */
let registeredHotkey = "";
/** Stops watching the page that records a new shortcut. */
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

/** Shows or hides the overlay once for each press, however long that lasts. */
function takePress(): void {
  const pause = Date.now() - lastSent;
  lastSent = Date.now();
  clearTimeout(undecided);
  if (!IS_WINDOWS || pause < 0 || pause > LONGEST_WAIT) toggleMainWindow();
  // A second press, or the first one is held: the next moment tells.
  else if (pause > REPEAT_TIME) undecided = setTimeout(() => registeredHotkey && toggleMainWindow(), REPEAT_TIME);
}

/** The system's answer; a text that names no key it knows counts as refused. */
function isAccepted(accelerator: string): boolean {
  try {
    return globalShortcut.register(accelerator, takePress);
  } catch (error) {
    console.warn("The system can't read this keyboard shortcut.", error);
    return false;
  }
}

/** Makes this the one active shortcut. When the system refuses it, there is none. */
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

/** Makes the stored shortcut active, once the user has been through the first choices. */
export function registerStoredHotkey(): void {
  if (!isOnboardingNeeded()) registerHotkey(loadSettings().hotkey);
}

/** Whether the stored shortcut is active, and if not, why. */
export function currentHotkeyStatus(): HotkeyStatus {
  const { hotkey } = loadSettings();
  if (!hotkey) return status(hotkey, "[[Choose a keyboard shortcut. =sjbchg]]");
  return status(hotkey, hotkey === registeredHotkey ? "" : "[[This keyboard shortcut is not active. =d8kgzq]]");
}

/**
 * Releases the shortcut while a page records a new one, so that pressing it does nothing else. A page that goes away
 * without registering one would leave the user without any: then the stored one comes back.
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

/** Gives up every global shortcut, before the application ends. */
export function releaseShortcuts(): void {
  endRecording();
  registeredHotkey = "";
  // The platform has no shortcuts before it is ready, and throws when it is asked.
  if (app.isReady()) globalShortcut.unregisterAll();
}
