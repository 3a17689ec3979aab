/** The addresses from which this build is updated, and from which users download an installer. */
import { IS_MAC, runtimeConfig } from "../core/index.ts";

export const UPDATE_FEED_URL = runtimeConfig.updateFeedUrl;
export const DESKTOP_DOWNLOAD_URL = runtimeConfig.downloadUrl || runtimeConfig.stableInstallerUrl;
/** What the installer is called on this system */
export const DESKTOP_INSTALLER_LABEL = IS_MAC ? "DMG" : "Installer";
