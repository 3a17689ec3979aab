/** For page tests: an open account with its lists and all of their tools on the page */
import "../core/styles/base.css";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import type { SyncEngine } from "../server/state/sync-types.ts";
import { startSyncTest, state } from "../server/sync/sync-fixture.ts";
import { installLists, startPath } from "./index.ts";
import { loadMenu } from "./panels/folder-panel.ts";
import { definePanelStrip, type PanelStrip } from "./strip/index.ts";

installPagePlugins();
installLists();

/** Opens the account of the sync engine's tests, changed by `prepare`, and the panels of the given folders. */
export async function openLists(folders: readonly number[], prepare: () => void = () => {}): Promise<SyncEngine> {
  document.body.innerHTML = '<dovenix-panel-strip id="menuStack"></dovenix-panel-strip>';
  const sync = startSyncTest();
  Object.assign(state, { unloading: false, web_feeds: {} });
  prepare();
  definePanelStrip();
  for (const folder of folders) {
    startPath(folder);
    await loadMenu(false);
  }
  return sync;
}

export function find<Kind extends HTMLElement>(selector: string): Kind {
  return document.querySelector<Kind>(selector)!;
}

/**
 * Waits until the panels have stopped moving. Tests with a fake clock need this, because frames still take real time,
 * and a moving panel would count as user activity.
 */
export async function waitUntilStill(): Promise<void> {
  const strip = find<PanelStrip>("#menuStack");
  for (let quietFrames = 0; quietFrames < 5; quietFrames++) {
    await new Promise(requestAnimationFrame);
    if (strip.state?.active) quietFrames = -1;
  }
}
