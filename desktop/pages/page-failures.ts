/** A page that can't be loaded or whose process ends is reported, and comes back where that can help. */
import type { BrowserWindow } from "electron";
import { withoutQuery } from "./page-addresses.ts";

/** The platform's code for a load that a newer one replaced. */
const ABORTED = -3;
/** A page that crashes again this soon is left alone: loading it once more would only repeat the crash. */
const SHORTEST_LIFE = 10_000;

/** Watches the window's page for as long as it lives. */
export function watchPageFailures(window: BrowserWindow): void {
  const page = window.webContents;
  let revivedAt = 0;
  page.on("did-fail-load", (_event, code, description, address, isMainFrame) => {
    if (isMainFrame && code !== ABORTED) console.error(`Could not load ${withoutQuery(address)}: ${description}.`);
  });
  page.on("render-process-gone", (_event, { reason, exitCode }) => {
    if (reason === "clean-exit") return;
    console.error(`The process of ${withoutQuery(page.getURL())} is gone: ${reason}, exit code ${exitCode}.`);
    if (Date.now() - revivedAt < SHORTEST_LIFE) return;
    revivedAt = Date.now();
    // Not from within the notice, while the platform still clears up after the old process.
    setImmediate(() => {
      if (!page.isDestroyed()) page.reload();
    });
  });
}
