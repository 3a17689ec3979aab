/** Constants that describe this build, and the same data for pages */
import type { DesktopBuildInfo } from "../../shared/desktop/index.ts";
import { APP_SCHEME } from "../../shared/protocol/index.ts";
import { getRuntimeConfig } from "../build-config.ts";
import { packagedMetadata } from "./packaged-metadata.ts";
import { PLATFORM } from "./platform.ts";

export const runtimeConfig = getRuntimeConfig({ metadata: packagedMetadata, platform: PLATFORM });

const DESKTOP_BUILD_CHANNEL = runtimeConfig.channel;
export const IS_DEV_BUILD = DESKTOP_BUILD_CHANNEL !== "production";
export const DESKTOP_DISTRIBUTION = runtimeConfig.distribution;
const IS_MAS_BUILD = DESKTOP_DISTRIBUTION === "mas";
export const DESKTOP_UPDATE_MODE = runtimeConfig.updateMode;
export const DESKTOP_APP_NAME = runtimeConfig.productName;
export const DESKTOP_BUNDLED_APP_SCHEME = APP_SCHEME;
/** The base for relative page paths */
export const DESKTOP_APP_HOST = `${runtimeConfig.bundledAppBaseUrl}/`;
/** The scheme of deep links */
export const DESKTOP_PROTOCOL = runtimeConfig.protocol;

/** The data for pages */
export function getDesktopBuildInfo(): DesktopBuildInfo {
  return {
    channel: DESKTOP_BUILD_CHANNEL,
    distribution: DESKTOP_DISTRIBUTION,
    updateMode: DESKTOP_UPDATE_MODE,
    isMas: IS_MAS_BUILD,
    platform: PLATFORM,
  };
}
