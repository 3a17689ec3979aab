/** Reports pages that can't be loaded or whose process has ended, and reloads them if that can help. */
import type { BrowserWindow } from "electron";
import { withoutQuery } from "./page-addresses.ts";

/** The error code of a load that was replaced by a newer one */
const ABORTED = -3;
/**
 * If a page crashes again within this time, it isn't reloaded until the user looks at it, because it would probably
 * crash again.
 */
const MIN_LIFE = 10_000;

/** Watches the page of a window as long as it exists. */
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
    // Not inside the event handler, because Electron is still cleaning up after the old process.
    if (Date.now() - revivedAt >= MIN_LIFE) setImmediate(revive);
  });
  // Another address has been loaded in the meantime.
  page.on("did-navigate", () => {
    isDead = false;
  });
  window.on("show", revive);
  // A visible window doesn't emit "show" again, only "focus".
  window.on("focus", revive);
}
