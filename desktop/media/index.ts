/** The media side of the main process, as its windows, its tray and its start use it. */
import { windowChrome } from "../mac-window-chrome.ts";
import { updateTrayIcon, updateTrayMenu } from "../tray.ts";
import { applyDesktopAppearanceToWindow } from "../window-appearance.ts";
import { createMediaOwner, createMediaTrayController, createMediaWindowController } from "./services.ts";

export { registerRedditEmbedPolicy, registerYouTubeEmbedPolicy } from "./embed-policies.ts";
export { registerMediaMessages } from "./page-messages.ts";
export { registerPermissionRules } from "./permissions.ts";
export { type Bitmap, playbackBadge } from "./playback-badge.ts";
export { type ComponentService, initializeWidevine } from "./widevine.ts";

export const mediaTray = createMediaTrayController(() => {
  updateTrayIcon();
  updateTrayMenu();
});

export const mediaOwner = createMediaOwner();

export const mediaWindows = createMediaWindowController((window, compact) => {
  windowChrome.get(window)?.setCompact(compact);
  applyDesktopAppearanceToWindow(window);
});
