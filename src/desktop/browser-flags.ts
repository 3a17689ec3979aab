/** Which browser shows the pages, for features that only one of them has */
export {
  isChrome as browserIsChrome,
  isEdge as browserIsEdge,
  isFirefox as browserIsFirefox,
} from "../core/preferences/index.ts";

export const browserIsOpera: boolean = globalThis.navigator?.userAgent.includes("OPR") ?? false;

/** These would be true in a browser extension that contains the pages. This project doesn't build one. */
export const isExtensionBuild = false as boolean;
export const isChromeExtensionBuild = false as boolean;
export const isSecondExtensionBuild = false as boolean;
