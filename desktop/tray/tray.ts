/** The application's place in the system's tray, or in the menu bar of macOS: always there, also without a window. */
import { type BrowserWindow, Menu, type MenuItemConstructorOptions, Tray } from "electron";
import { DESKTOP_APP_NAME, IS_MAC, tDesktop } from "../core/index.ts";
import { openTrayPlayer } from "../empty-player/index.ts";
import { mediaKeys, mediaOwner, mediaTray, onPlaybackChange } from "../media/index.ts";
import { showMainWindow } from "../overlay/index.ts";
import { onWindowCreated, quit, showWindowedMainWindow } from "../windows/index.ts";
import { getTrayIcon } from "./tray-icon.ts";

let tray: Tray | undefined;

/** Puts the icon into the tray, where it follows the windows and what they play. */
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
  // macOS shows the menu on a click by itself.
  if (!IS_MAC) tray.on("click", () => tray?.popUpContextMenu());
}

/** What pauses or resumes the media that plays, if any does. */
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

/** Builds the menu anew, in the system's present language. */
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

/** Shows by the icon what is on screen and what plays. */
export function updateTrayIcon(): void {
  if (tray && !tray.isDestroyed()) tray.setImage(getTrayIcon());
}

/** Lets the icon follow a window's visibility, and the media side its page. */
export function trackTrayWindow(window: BrowserWindow): void {
  mediaTray.attach(window.webContents);
  mediaOwner.attach(window.webContents);
  mediaKeys.attach(window.webContents);
  window.on("focus", mediaKeys.retryUnavailable);
  // A turn later, when the window's own handlers have done their part.
  const update = () => void setImmediate(updateTrayIcon);
  window.on("show", update);
  window.on("hide", update);
  window.on("minimize", update);
  window.on("restore", update);
  window.on("closed", update);
}
