/** Keeps every window on the application's own pages; web links go to a browser outside. */
import { BrowserWindow, session } from "electron";
import { isHostedWebAppUrl } from "../build-config.ts";
import { openExternalUrl } from "./external-links.ts";
import { isSafeDesktopWindowUrl, withoutQuery } from "./page-addresses.ts";

/** Pages open no second address within this time, in milliseconds: by then a browser has the focus. */
const BETWEEN_ADDRESSES = 500;
let lastOpened = Number.NEGATIVE_INFINITY;

/** What becomes of an address that a window must not show: web addresses open outside, all others are dropped. */
function handleBlockedDesktopNavigation(address: string): void {
  void openExternalUrl(address);
}

/** Installs the guard on a window's page. It lives as long as the page. */
export function attachDesktopNavigationGuard(window: BrowserWindow): void {
  const guard = (details: { url: string; isMainFrame: boolean; preventDefault(): void }) => {
    // Players inside a page redirect on their own; that must not open anything outside.
    if (!details.isMainFrame || isSafeDesktopWindowUrl(details.url)) return;
    details.preventDefault();
    handleBlockedDesktopNavigation(details.url);
  };
  window.webContents.on("will-navigate", guard);
  window.webContents.on("will-redirect", guard);
  window.webContents.setWindowOpenHandler(({ url }) => {
    // Players may open windows, and nobody asks whether somebody has clicked there. Their own window may be a hidden one.
    if (BrowserWindow.getFocusedWindow() && performance.now() - lastOpened >= BETWEEN_ADDRESSES) {
      lastOpened = performance.now();
      handleBlockedDesktopNavigation(url);
    }
    return { action: "deny" };
  });
}

/** Cancels every request for the hosted web version: pages never load it in place of their own files. */
export function registerHostedWebAppRequestBlock(): void {
  session.defaultSession.webRequest.onBeforeRequest({ urls: ["http://*/*", "https://*/*"] }, (details, callback) => {
    const cancel = isHostedWebAppUrl(details.url);
    if (cancel) {
      console.error("[Dovenix bundle-only policy] Blocked hosted web app request:", withoutQuery(details.url));
    }
    callback({ cancel });
  });
}
