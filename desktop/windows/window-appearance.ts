/** The native part of a manager's look: transparency and shadow. The page does the rest. */
import type { BrowserWindow, WebContents } from "electron";
import { type DesktopSettings, desktopAppearanceSnapshot } from "../../shared/desktop/index.ts";
import { IS_MAC, IS_WINDOWS } from "../core/index.ts";
import { mediaWindows } from "../media/index.ts";
import { sendToPage } from "../pages/index.ts";
import { loadSettings } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { DESKTOP_APPEARANCE_BACKGROUND_COLOR } from "./app-window.ts";
import { windowChrome } from "./mac-window-chrome.ts";

/** Windows whose background is blurred by the system, on Windows */
const acrylic = new WeakSet<BrowserWindow>();

/** Turns the blur on or off. Windows that never had it must stay as they are, because "none" makes them opaque. */
function setAcrylic(window: BrowserWindow, isBlurred: boolean): void {
  if (isBlurred === acrylic.has(window)) return;
  window.setBackgroundMaterial(isBlurred ? "acrylic" : "none");
  if (isBlurred) acrylic.add(window);
  else acrylic.delete(window);
}

/** Applies the given or the stored settings to a window. The compact player has no blur and no shadow. */
export function applyDesktopAppearanceToWindow(
  window: BrowserWindow,
  settings: DesktopSettings = loadSettings(),
): void {
  if (!isWindowAvailable(window)) return;
  const { enabled, backdropBlur, vibrancyMaterial } = desktopAppearanceSnapshot(settings);
  const isCompact = mediaWindows.isCompact(window);
  const isBlurred = enabled && backdropBlur && !isCompact;
  if (IS_MAC) window.setVibrancy(isBlurred ? vibrancyMaterial : null);
  if (IS_WINDOWS) setAcrylic(window, isBlurred);
  // After the material, which also changes the color
  window.setBackgroundColor(DESKTOP_APPEARANCE_BACKGROUND_COLOR);
  window.setHasShadow(!isCompact);
}

/** Applies the settings to both managers. The page that has changed them is already up to date. */
export function applyDesktopAppearance(settings: DesktopSettings, changedBy?: WebContents): void {
  for (const window of [state.mainWindow, state.windowedWindow]) {
    if (!window) continue;
    applyDesktopAppearanceToWindow(window, settings);
    if (isWindowAvailable(window) && window.webContents !== changedBy) {
      sendToPage(window.webContents, "onAppearance", settings);
    }
  }
}

/** Updates the look of a window that has become the compact player, or a manager again. */
export function followMediaMode(window: BrowserWindow, compact: boolean): void {
  windowChrome.get(window)?.setCompact(compact);
  applyDesktopAppearanceToWindow(window);
}
