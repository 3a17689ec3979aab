/** Creates the window of the small player that has nothing to play yet. */
import { BrowserWindow } from "electron";
import { desktopAppearanceSnapshot, EMPTY_PLAYER, startArguments } from "../../shared/desktop/index.ts";
import { DESKTOP_APP_NAME, getAppIconFileName, getDesktopAssetPath, releaseFocus } from "../core/index.ts";
import { mediaWindows } from "../media/index.ts";
import { attachDesktopNavigationGuard, getDesktopAppUrl, watchPageFailures } from "../pages/index.ts";
import { desktopLanguageRecordSnapshot, loadSettings } from "../settings/index.ts";
import { state } from "../state.ts";
import { announceWindow, floatWindow, framelessWindow, pagePreferences } from "../windows/index.ts";

/** Opens the window, which is shown as soon as its page is visible. */
export function createEmptyPlayerWindow(): BrowserWindow {
  const appearance = desktopAppearanceSnapshot(loadSettings());
  const window = new BrowserWindow({
    ...framelessWindow(),
    title: DESKTOP_APP_NAME,
    show: false,
    maximizable: false,
    fullscreenable: false,
    icon: getDesktopAssetPath(getAppIconFileName()),
    webPreferences: {
      ...pagePreferences(),
      additionalArguments: startArguments(appearance, desktopLanguageRecordSnapshot(), EMPTY_PLAYER),
    },
  });
  state.emptyPlayerWindow = window;
  announceWindow(window);
  floatWindow(window);
  mediaWindows.attachPlayer(window);
  window.once("ready-to-show", () => {
    if (window.isDestroyed()) return;
    window.show();
    window.focus();
  });
  window.on("close", () => releaseFocus(window));
  attachDesktopNavigationGuard(window);
  watchPageFailures(window);
  window.loadURL(getDesktopAppUrl("/empty-player.html")).catch(() => {
    // `watchPageFailures` also reports this failure.
  });
  return window;
}
