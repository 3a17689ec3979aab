/** Keeps every window on the application's own pages. Web links are opened in a browser. */
import { BrowserWindow, session } from "electron";
import { isHostedWebAppUrl } from "../build-config.ts";
import { openExternalUrl } from "./external-links.ts";
import { isSafeDesktopWindowUrl, withoutQuery } from "./page-addresses.ts";

/** Pages can't open another address within this time, in milliseconds. Afterwards the browser has the focus. */
const BETWEEN_ADDRESSES = 500;
let lastOpened = Number.NEGATIVE_INFINITY;

/** Handles an address that a window must not show: opens web addresses in the browser and ignores others. */
function handleBlockedDesktopNavigation(address: string): void {
  void openExternalUrl(address);
}

/** Installs the guard for the page of a window. It stays active as long as the page exists. */
export function attachDesktopNavigationGuard(window: BrowserWindow): void {
  const guard = (details: { url: string; isMainFrame: boolean; preventDefault(): void }) => {
    // Players inside a page can redirect automatically, which must not open a browser.
    if (!details.isMainFrame || isSafeDesktopWindowUrl(details.url)) return;
    details.preventDefault();
    handleBlockedDesktopNavigation(details.url);
  };
  window.webContents.on("will-navigate", guard);
  window.webContents.on("will-redirect", guard);
  window.webContents.setWindowOpenHandler(({ url }) => {
    // Players can request windows without a click of the user. Their own window may be hidden, so check the focus of
    // the whole application.
    if (BrowserWindow.getFocusedWindow() && performance.now() - lastOpened >= BETWEEN_ADDRESSES) {
      lastOpened = performance.now();
      handleBlockedDesktopNavigation(url);
    }
    return { action: "deny" };
  });
}

/** Cancels every request for the hosted web version, which pages must never load instead of their own files. */
export function registerHostedWebAppRequestBlock(): void {
  session.defaultSession.webRequest.onBeforeRequest({ urls: ["http://*/*", "https://*/*"] }, (details, callback) => {
    const cancel = isHostedWebAppUrl(details.url);
    if (cancel) {
      console.error("[Dovenix bundle-only policy] Blocked hosted web app request:", withoutQuery(details.url));
    }
    callback({ cancel });
  });
}
