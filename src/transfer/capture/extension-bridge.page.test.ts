import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { AppState } from "../../server/state/index.ts";
import { answerNext, event, item, startSyncTest } from "../../server/sync/sync-fixture.ts";
import * as bridge from "./extension-bridge.ts";

const URL_OF_PAGE = "https://garden.example/shade";
const ICON =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
const page = { url: URL_OF_PAGE, title: "Shade", largestText: "Moss & fern", text: ["moss", "fern"] };

type Listener = (message: unknown, sender: { id: string; url?: string }) => void;
let hear: Listener;
const sendMessage = vi.fn<(message: { action: string }) => Promise<unknown>>();
const openStack = vi.fn(async () => {});
const bars = () => [...document.querySelectorAll<HTMLElement>(".queue-extension-bookmark-container")];
let visit: AbortController;

beforeEach(() => {
  localStorage.clear();
  visit = new AbortController();
  installPagePlugins();
  startSyncTest();
  const runtime = {
    id: "own",
    getURL: (path: string) => `chrome-extension://own/${path}`,
    sendMessage: sendMessage.mockResolvedValue(undefined),
    onMessage: { addListener: (listener: Listener) => (hear = listener), removeListener() {} },
  };
  vi.stubGlobal("chrome", { runtime });
  // No folder is open.
  document.body.append(Object.assign(document.createElement("div"), { id: "menuStack", panels: [] }));
  Object.assign(AppState.bookmarks.proc!, { search: { openStack } });
  AppState.bookmarks.featureFlags = { snapshotFeature: false };
});

afterEach(() => {
  visit.abort();
  bridge.finishActiveBookmarkCapture();
  document.querySelector("#menuStack")!.remove();
  leaveAccount();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
  vi.restoreAllMocks();
});

it("offers the latest page, but no browser pages, and none sent by another website", async () => {
  for (const url of ["about:blank", "CHROME-extension://x/y", "data:text/html,x", ""]) {
    await bridge.queue_extension_bookmark({ ...page, url });
  }
  bridge.connectExtension(visit.signal);
  hear({ type: "capturedPage", details: page }, { id: "own", url: "https://evil.example/" });
  hear({ type: "capturedPage", details: page }, { id: "another" });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(bars()).toEqual([]);

  hear({ type: "capturedPage", details: { ...page, title: "Earlier" } }, { id: "own" });
  await expect.poll(() => bars().length).toBe(1);
  hear({ type: "capturedPage", details: page }, { id: "own", url: "chrome-extension://own/worker.js" });
  await expect.poll(() => bars().map((bar) => bar.querySelector(".bookmark-title")!.textContent)).toEqual(["Shade"]);
  await expect.poll(() => document.body.className).toContain("queue-extension-bookmark");
  expect(await bridge.getActiveBookmarkCaptureDraft()).toMatchObject({ url: URL_OF_PAGE, description: "Moss & fern" });
});

it("saves a page whose icon can't be found, and shows the bookmark if the page is captured again", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const broken = { passoff: true, success: true, iconList: null, arrHostsWithErrors: [] } as never;
  await bridge.queue_extension_bookmark({ ...page, passoff: broken });
  await expect.poll(() => bars()[0]!.querySelector(".bar-right.disabled")).toBeNull();

  const record: StackRecord = { ...item(15, 0, 9), value: URL_OF_PAGE };
  const { order_id: value, parent_id, stack_id } = record;
  const add = { event_action: "add", key: "order_id", value, parent_id, stack_id, stack: { ...record } } as const;
  answerNext({ ...record, sync_id: 111, updateSync: [event(11, add)] });
  bars()[0]!.querySelector<HTMLElement>(".primary")!.click();
  expect(bars()).toEqual([]);
  await expect.poll(() => sent.length).toBe(1);
  expect(sent[0]!.fields).toMatchObject({
    proc: "new_from_extension",
    title: "Shade",
    url: encodeURIComponent(encodeURIComponent(URL_OF_PAGE)),
    metaDescription: "Moss%2520%2526%2520fern",
    text: "moss%252Cfern",
    faviconBase64: "",
  });
  await expect.poll(() => bridge.checkIfUrlIsBookmarked(URL_OF_PAGE)).toMatchObject({ stack_id: 15 });
  await bridge.queue_extension_bookmark({ ...page, faviconBase64: ICON });
  expect([bars(), openStack.mock.calls]).toEqual([
    [],
    [[expect.objectContaining({ stack_id: 15 }), false, { details: true }]],
  ]);
  expect(answers.length).toBe(0);
});

it("starts editing a captured page in the open folder", async () => {
  Object.assign(AppState.bookmarks, { intParent: 2, loaded: true });
  await bridge.queue_extension_bookmark(page);
  const edit = bars()[0]!.querySelector<HTMLElement>(".iconButton")!;
  await expect.poll(() => edit.ariaDisabled).toBeNull();
  edit.click();
  await expect.poll(() => document.querySelector("#add-helper")?.textContent).toContain("Item 2");
});

it("requests a snapshot only if they are available, and requires an answer with its key", async () => {
  await expect(bridge.getOfflineSnapshot({ stack_id: 5 })).rejects.toThrow("Snapshot feature is disabled");
  expect(sendMessage).not.toHaveBeenCalled();
  AppState.bookmarks.featureFlags = { snapshotFeature: true };
  await expect(bridge.getOfflineSnapshot({ stack_id: 5 })).rejects.toThrow("Snapshot failed or no key returned");
  sendMessage.mockResolvedValue({ success: true, key: "snapshot-ab-5" });
  expect(await bridge.getOfflineSnapshot({ stack_id: 5 })).toBe("snapshot-ab-5");
  sendMessage.mockResolvedValue(undefined);
  expect(await bridge.set_extension_display_settings()).toEqual({ openInTab: false });
  expect(sendMessage).toHaveBeenLastCalledWith({ action: "setExtensionDisplaySettings", settings: {} });
});
