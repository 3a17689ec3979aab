/** Whether this page is inside another one. A separate module, because tests run in a frame. */

declare global {
  interface Window {
    /** Set by hosts that embed our pages without a frame. */
    dovenixEmbedded?: boolean;
  }
}

export function isFramed(): boolean {
  return window.top !== window || window.dovenixEmbedded === true;
}
