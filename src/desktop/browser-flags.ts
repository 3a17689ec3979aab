/** Which browser and which form of the pages this is, for those who offer something that only one of them has. */
export {
  isChrome as browserIsChrome,
  isEdge as browserIsEdge,
  isFirefox as browserIsFirefox,
} from "../core/preferences/index.ts";

export const browserIsOpera: boolean = globalThis.navigator?.userAgent.includes("OPR") ?? false;

/** The same pages also have a form that runs as a browser extension. This is the other one. */
export const isExtensionBuild = false as boolean;
export const isChromeExtensionBuild = false as boolean;
export const isSecondExtensionBuild = false as boolean;
