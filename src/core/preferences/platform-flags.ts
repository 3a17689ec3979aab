/**
 * Where this page runs: the few decisions that depend on the browser, or on being inside the desktop application, ask
 * here. Worked out once, when the page loads.
 */

const userAgent = globalThis.navigator?.userAgent ?? "";

export const isIOS: boolean = /iPhone|iPad|iPod/.test(userAgent);
export const isAndroid: boolean = userAgent.includes("Android");
/** Browsers name their ancestors too: only what is missing tells them apart. */
export const isEdge: boolean = userAgent.includes("Edg/");
export const isChrome: boolean = userAgent.includes("Chrome") && !isEdge;
export const isFirefox: boolean = userAgent.includes("Firefox");
export const isSafari: boolean = userAgent.includes("Safari") && !userAgent.includes("Chrome");

/** The page has no bridge to the main process: it runs in a browser, or there is no page at all. */
export const isOutsideDesktop: boolean = typeof window === "undefined" || !window.dovenixDesktop;

/** The browser-extension interface of the page: there is none. */
export function getExtensionAPI(): undefined {
  return undefined;
}

/**
 * Whether the page lies in a frame in which browsers keep no cookie of ours: on somebody else's site, or in the preview that the
 * desktop application shows.
 */
export function isForeignFrame(): boolean {
  if (window.parent === window) return false;
  try {
    return (window.parent as unknown as typeof globalThis).dovenixDesktop !== undefined;
  } catch {
    // Pages of others can't be asked.
    return true;
  }
}
