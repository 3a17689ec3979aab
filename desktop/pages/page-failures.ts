/** A page that can't be loaded or whose process ends is reported, and comes back where that can help. */
import type { BrowserWindow } from "electron";
import { withoutQuery } from "./page-addresses.ts";

/** The platform's code for a load that a newer one replaced. */
const ABORTED = -3;
/** A page that crashes again this soon waits until somebody wants to see it: at once it would only crash once more. */
const SHORTEST_LIFE = 10_000;

/** Watches the window's page for as long as it lives. */
export function watchPageFailures(window: BrowserWindow): void {
  const page = window.webContents;
  let revivedAt = 0;
  let isDead = false;
  const revive = () => {
    if (!isDead || page.isDestroyed()) return;
    isDead = false;
    revivedAt = Date.now();
    page.reload();
  };
  page.on("did-fail-load", (_event, code, description, address, isMainFrame) => {
    if (isMainFrame && code !== ABORTED) console.error(`Could not load ${withoutQuery(address)}: ${description}.`);
  });
  page.on("render-process-gone", (_event, { reason, exitCode }) => {
    if (reason === "clean-exit") return;
    console.error(`The process of ${withoutQuery(page.getURL())} is gone: ${reason}, exit code ${exitCode}.`);
    isDead = true;
    // Not from within the notice, while the platform still clears up after the old process.
    if (Date.now() - revivedAt >= SHORTEST_LIFE) setImmediate(revive);
  });
  // Another address has been loaded meanwhile.
  page.on("did-navigate", () => {
    isDead = false;
  });
  window.on("show", revive);
  // A window that is on screen already can't be shown again, only turned to.
  window.on("focus", revive);
}
