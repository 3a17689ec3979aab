/** The icon in the system tray or, on macOS, in the menu bar. It is always there, even without a window. */
import { type BrowserWindow, Menu, type MenuItemConstructorOptions, Tray } from "electron";
import { DESKTOP_APP_NAME, IS_MAC, tDesktop } from "../core/index.ts";
import { openTrayPlayer } from "../empty-player/index.ts";
import { mediaKeys, mediaOwner, mediaTray, onPlaybackChange } from "../media/index.ts";
import { showMainWindow } from "../overlay/index.ts";
import { onWindowCreated, quit, showWindowedMainWindow } from "../windows/index.ts";
import { getTrayIcon } from "./tray-icon.ts";

let tray: Tray | undefined;

/** Creates the tray icon and updates it when windows or playback change. */
export function createTray(): void {
  if (tray) return;
  onWindowCreated(trackTrayWindow);
  onPlaybackChange(() => {
    updateTrayIcon();
    updateTrayMenu();
  });
  tray = new Tray(getTrayIcon());
  tray.setToolTip(DESKTOP_APP_NAME);
  updateTrayMenu();
  // On macOS, a click opens the menu automatically.
  if (!IS_MAC) tray.on("click", () => tray?.popUpContextMenu());
}

/** Returns the menu items that pause or resume playing media, if there is any. */
function playbackEntries(): MenuItemConstructorOptions[] {
  const playback = mediaTray.snapshot();
  if (!playback) return [];
  return [
    { type: "separator" },
    {
      label: tDesktop(playback.playing ? "[[Pause =mc0013]]" : "[[Play =mc0003]]"),
      enabled: playback.canToggle,
      click: () => mediaTray.toggle(playback),
    },
    { type: "separator" },
  ];
}

/** Updates the menu, in the current language of the system. */
export function updateTrayMenu(): void {
  if (!tray || tray.isDestroyed()) return;
  const name = DESKTOP_APP_NAME;
  const menu: MenuItemConstructorOptions[] = [
    { label: tDesktop("[[Open {name} =2akz2w]]", { name }), click: () => showMainWindow() },
    { label: tDesktop("[[Open in Windowed Mode =fpdwba]]"), click: () => showWindowedMainWindow() },
    { label: tDesktop("[[Open Detached Player =odpl01]]"), click: openTrayPlayer },
    ...playbackEntries(),
    { label: tDesktop("[[Quit {name} =nl0nia]]", { name }), click: quit },
  ];
  tray.setContextMenu(Menu.buildFromTemplate(menu));
}

/** Updates the icon according to the visible windows and the playback. */
export function updateTrayIcon(): void {
  if (tray && !tray.isDestroyed()) tray.setImage(getTrayIcon());
}

/** Follows the visibility of a window for the icon, and its page for the media controls. */
export function trackTrayWindow(window: BrowserWindow): void {
  mediaTray.attach(window.webContents);
  mediaOwner.attach(window.webContents);
  mediaKeys.attach(window.webContents);
  window.on("focus", mediaKeys.retryUnavailable);
  // Wait until the window's own event handlers have run.
  const update = () => void setImmediate(updateTrayIcon);
  window.on("show", update);
  window.on("hide", update);
  window.on("minimize", update);
  window.on("restore", update);
  window.on("closed", update);
}
