/** What the whole main process needs: build information, the operating system, texts and files. */
export { createAnnouncement } from "./announcement.ts";
export {
  DESKTOP_APP_HOST,
  DESKTOP_APP_NAME,
  DESKTOP_BUNDLED_APP_SCHEME,
  DESKTOP_DISTRIBUTION,
  DESKTOP_PROTOCOL,
  DESKTOP_UPDATE_MODE,
  getDesktopBuildInfo,
  IS_DEV_BUILD,
  runtimeConfig,
} from "./build-info.ts";
export { hideDockIcon, showDockIcon } from "./dock-icon.ts";
export { getAppIconFileName, getDesktopAssetPath } from "./icon-files.ts";
export { FLOATING_LEVEL, IS_MAC, IS_WINDOWS, PLATFORM } from "./platform.ts";
export { hideWindow, releaseFocus } from "./release-focus.ts";
export { replaceFile } from "./safe-file.ts";
export { tDesktop } from "./translations.ts";
export { setWindowBounds } from "./window-bounds.ts";
