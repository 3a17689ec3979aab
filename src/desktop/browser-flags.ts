/** Which browser and which build of the pages this is, for features that only one of them has */
export {
  isChrome as browserIsChrome,
  isEdge as browserIsEdge,
  isFirefox as browserIsFirefox,
} from "../core/preferences/index.ts";

export const browserIsOpera: boolean = globalThis.navigator?.userAgent.includes("OPR") ?? false;

/** The pages can also be built as a browser extension. This is the other build. */
export const isExtensionBuild = false as boolean;
export const isChromeExtensionBuild = false as boolean;
export const isSecondExtensionBuild = false as boolean;
