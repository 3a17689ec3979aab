/**
 * The name of the operating system, on which every difference between systems in the main process is based. A
 * development build can pretend to run on another system: DOVENIX_PLATFORM=darwin.
 */
import { getRuntimeConfig } from "../build-config.ts";
import { packagedMetadata } from "./packaged-metadata.ts";

const isDevelopment = getRuntimeConfig({ metadata: packagedMetadata }).channel === "development";

export const PLATFORM: string = (isDevelopment && process.env["DOVENIX_PLATFORM"]) || process.platform;
export const IS_MAC: boolean = PLATFORM === "darwin";
export const IS_WINDOWS: boolean = PLATFORM === "win32";

/**
 * The level for windows that stay above all others. On Windows, windows of the level "floating" move behind the task
 * bar whenever they get the focus, and the task bar is behind programs in full screen.
 */
export const FLOATING_LEVEL = IS_WINDOWS ? "pop-up-menu" : "floating";
