import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { leaveAccount } from "../../server/requests/account-fixture.ts";
import { AppState } from "../../server/state/index.ts";
import { item, startSyncTest } from "../../server/sync/sync-fixture.ts";
import { makeSnapshotButtons } from "./snapshot-buttons.ts";
import { snapshotDialog } from "./snapshot-dialog.ts";
import { forgetSnapshots, snapshotKey, snapshotStore } from "./snapshot-store.ts";

let key: string;
let bar: HTMLElement;
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const shown = () =>
  [...bar.children].filter((each) => !(each as HTMLElement).hidden).map(({ classList }) => classList[3]);

/** The extension, which stores a page under the requested key */
async function sendMessage({ stack_id, user_hash }: { stack_id: number; user_hash: string }) {
  const saved = snapshotKey(user_hash, stack_id);
  await snapshotStore.bigStore.set(saved, "<h1>Moss</h1>");
  return { success: true, key: saved };
}

beforeEach(async () => {
  installPagePlugins();
  startSyncTest();
  AppState.bookmarks.featureFlags = { snapshotFeature: true };
  key = snapshotKey(AppState.bookmarks.hash!, 11);
  vi.stubGlobal("chrome", { runtime: { id: "own", sendMessage } });
  bar = document.createElement("div");
  document.body.append(bar);
  bar.append(...(await makeSnapshotButtons(item(11, 1, 1), () => bar.isConnected)));
});

afterEach(async () => {
  snapshotDialog.close();
  bar.remove();
  await forgetSnapshots(AppState.bookmarks.hash!);
  leaveAccount();
  vi.unstubAllGlobals();
});

it("saves a page through the extension, links to it, and deletes it after a confirmation", async () => {
  expect(shown()).toEqual(["save"]);
  find(".stackSaveOnlineButton").click();
  await expect.poll(shown).toEqual(["view", "snapshotOptionsButton"]);
  expect(find(".stackViewButton").dataset["snapshotKey"]).toBe(key);
  expect((find(".stackViewButton") as HTMLAnchorElement).hash).toBe(`#load/${AppState.bookmarks.hash}/${key}`);

  const options = find(".snapshotOptionsButton");
  options.click();
  await expect.poll(() => find("#snapshotOptions")?.matches(":popover-open")).toBe(true);
  const closing = snapshotDialog.waitForClose();
  snapshotDialog.open(bar, "snapshot-other-1");
  expect([snapshotDialog.parentEl, snapshotDialog.waitForClose() === closing]).toEqual([options, true]);
  find(".delete-btn").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  const answer = async (name: string) => {
    find(".delete-btn").click();
    await expect.poll(() => document.querySelectorAll(".promptButtons button").length).toBe(2);
    for (const button of document.querySelectorAll<HTMLElement>(".promptButtons button")) {
      if (button.textContent === name) button.click();
    }
  };
  await answer("Cancel");
  await expect.poll(() => find("#snapshotOptions").matches(":popover-open")).toBe(true);
  await answer("Delete");
  await closing;
  await expect.poll(shown).toEqual(["save"]);
  expect(await snapshotStore.bigStore.get(key)).toBeUndefined();
});

it("closes after a click elsewhere or with Escape, and opens again even if its button was removed", async () => {
  const anchor = bar.appendChild(document.createElement("button"));
  const isOpen = () => Boolean(document.querySelector("#snapshotOptions"));
  snapshotDialog.open(anchor, key);
  document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  expect(isOpen()).toBe(false);
  snapshotDialog.open(anchor, key);
  document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect([isOpen(), document.activeElement]).toEqual([false, anchor]);

  const gone = document.createElement("div");
  gone.append(document.createElement("button"));
  document.body.append(gone);
  snapshotDialog.open(gone.querySelector("button")!, key);
  gone.remove();
  snapshotDialog.open(anchor, key);
  expect(snapshotDialog.parentEl).toBe(anchor);
});
