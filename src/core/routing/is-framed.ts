/** Whether another page has this one within it. In a module of its own because tests run in a frame. */

declare global {
  interface Window {
    /** Set by hosts that show our pages within their own in another way than by a frame. */
    dovenixEmbedded?: boolean;
  }
}

export function isFramed(): boolean {
  return window.top !== window || window.dovenixEmbedded === true;
}
