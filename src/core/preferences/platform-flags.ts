/**
 * Where this page runs, for the few decisions that depend on the browser or the desktop application. Determined once,
 * when the page loads.
 */

const userAgent = globalThis.navigator?.userAgent ?? "";

export const isIOS: boolean = /iPhone|iPad|iPod/.test(userAgent);
export const isAndroid: boolean = userAgent.includes("Android");
/** Browsers include the names of others in their user agent, so check which names are missing. */
export const isEdge: boolean = userAgent.includes("Edg/");
export const isChrome: boolean = userAgent.includes("Chrome") && !isEdge;
export const isFirefox: boolean = userAgent.includes("Firefox");
export const isSafari: boolean = userAgent.includes("Safari") && !userAgent.includes("Chrome");

/** There is no bridge to the main process: the page runs in a browser, or the code runs without a page. */
export const isOutsideDesktop: boolean = typeof window === "undefined" || !window.dovenixDesktop;

/** The API for browser extensions, which this page doesn't have */
export function getExtensionAPI(): undefined {
  return undefined;
}

/**
 * Whether the page is in a frame in which browsers don't store our cookies: on another site, or in a preview of the
 * desktop application.
 */
export function isForeignFrame(): boolean {
  if (window.parent === window) return false;
  try {
    return (window.parent as unknown as typeof globalThis).dovenixDesktop !== undefined;
  } catch {
    // Cross-origin parents can't be accessed.
    return true;
  }
}
