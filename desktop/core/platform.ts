/**
 * The operating system's name, read from here by everything in the main process that differs between systems.
 * A development build can run the branches of another system: DOVENIX_PLATFORM=darwin.
 */
import { getRuntimeConfig } from "../build-config.ts";
import { packagedMetadata } from "./packaged-metadata.ts";

const isDevelopment = getRuntimeConfig({ metadata: packagedMetadata }).channel === "development";

export const PLATFORM: string = (isDevelopment && process.env["DOVENIX_PLATFORM"]) || process.platform;
export const IS_MAC: boolean = PLATFORM === "darwin";
export const IS_WINDOWS: boolean = PLATFORM === "win32";

/**
 * The level of windows that lie above all others. On Windows the platform moves those of "floating" behind the task bar whenever they get the
 * focus, and while a program fills the screen the task bar lies behind that.
 */
export const FLOATING_LEVEL = IS_WINDOWS ? "pop-up-menu" : "floating";
