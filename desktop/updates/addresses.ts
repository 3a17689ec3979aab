/** Where this build updates from, and where its user finds an installer. */
import { IS_MAC, runtimeConfig } from "../core/index.ts";

export const UPDATE_FEED_URL = runtimeConfig.updateFeedUrl;
export const DESKTOP_DOWNLOAD_URL = runtimeConfig.downloadUrl || runtimeConfig.stableInstallerUrl;
/** What that installer is called on this system. */
export const DESKTOP_INSTALLER_LABEL = IS_MAC ? "DMG" : "Installer";
