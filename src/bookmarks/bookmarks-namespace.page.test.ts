import { expect, it, vi } from "vitest";
import { makeStackMap } from "../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "../../shared/bookmarks/stack-record.ts";
import { serverAddress } from "../core/addresses/endpoint.ts";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import { folderAppLink, isAppFolderLink, resolveAppLink } from "../server/state/app-links.ts";
import { AppState } from "../server/state/app-state.ts";
import type { BookmarksState } from "../server/state/bookmarks-state.ts";
import { safeExternalResourceUrl } from "../server/state/external-resource.ts";
import { installBookmarks } from "./bookmarks-namespace.ts";

installPagePlugins();

installBookmarks();

const state = AppState.bookmarks as BookmarksState;
const record = (stack_id: number, parent_id: number, is_url: number) =>
  ({ stack_id, parent_id, order_id: 1, is_url }) as StackRecord;
const tree = makeStackMap([
  record(1, 0, FOLDER),
  record(2, 0, LINK),
  record(3, 1, FOLDER),
  record(4, 1, TEXT_DOCUMENT),
  record(5, 3, LINK),
]);

it("counts the items of the tree", () => {
  const count = () => state.calculateBookmarkTotals(state.stack, state.stack[0], 0, 0, 0);
  Object.assign(state, { stack: {}, web_feeds: {} });
  expect(count()).toEqual([0, 0, 0]);
  Object.assign(state, { web_feeds: { 0: {} } });
  expect(count()).toEqual([0, 0, 1]);
  Object.assign(state, { stack: tree, web_feeds: { 3: {}, 1: null } });
  expect(count()).toEqual([3, 2, 1]);
  expect([0, 7, 8].map((limit) => state.hasMoreItemsThan(limit))).toEqual([true, true, false]);
  // For another user's collection, the account only contains the link.
  const collection = { ...record(6, 0, FOLDER), webfeed_source: "garden" };
  Object.assign(state, { stack: makeStackMap([collection, record(7, 6, LINK)]) });
  expect(count()).toEqual([1, 0, 0]);
});

it("says why folders shared with others prevent encryption", async () => {
  Object.assign(state, { stack: tree, web_feeds: { 3: { publish: 0 } } });
  expect(await state.mayTurnOnEncryption()).toBe(true);
  Object.assign(state, { web_feeds: { 3: { publish: 1 } } });
  const answer = state.mayTurnOnEncryption();
  document.querySelector<HTMLElement>(".promptButtons button")!.click();
  expect(await answer).toBe(false);
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

it("starts the namespaces in order, and ends all of them even if one throws", () => {
  const log: string[] = [];
  const note = (text: string) => () => void log.push(text);
  state.proc.apps = { init: note("apps") };
  state.proc.sync = { init: note("sync"), ready: note("sync ready") };
  state.startNamespaces();
  expect(log.splice(0)).toEqual(["sync", "sync ready", "apps"]);

  vi.spyOn(globalThis, "reportError").mockImplementation(note("reported"));
  state.setUnloading(() => {
    throw new Error("stuck");
  });
  state.setUnloading(note("ended"));
  state.unloading = false;
  state.setUnloading();
  expect(log).toEqual(["reported", "ended"]);
  expect(state.unloading).toBe(true);
});

it("recognizes the links of the open account", () => {
  Object.assign(state, { hash: "a".repeat(30), layout: "user", stack: tree });
  const link = folderAppLink(3);
  expect(isAppFolderLink(link)).toBe(true);
  expect(resolveAppLink(link)?.path.map((folder) => folder.stack_id)).toEqual([1, 3]);
  expect(resolveAppLink(folderAppLink(5))?.item?.stack_id).toBe(5);
  state.layout = "public";
  expect(resolveAppLink(link)).toBeNull();
});

it("loads resources from other servers only through the proxy", async () => {
  const allowed = { allowedOrigins: ["https://own.example", "dovenix-desktop://app"] };
  const proxy = async (address: string) => `proxied ${address}`;
  const cases: [address: string, options: Parameters<typeof safeExternalResourceUrl>[1], result: string][] = [
    ["data:image/png;base64,AA", allowed, "data:image/png;base64,AA"],
    ["/icons/x.png", allowed, "/icons/x.png"],
    ["//own.example/x", allowed, "https://own.example/x"],
    ["http://own.example/x", allowed, ""],
    ["http://", allowed, ""],
    ["https://else.example/x", { ...allowed, allowProxy: true }, ""],
    [`${serverAddress}/x`, undefined, `${serverAddress}/x`],
  ];
  for (const [address, options, result] of cases) expect(safeExternalResourceUrl(address, options)).toBe(result);
  expect(await safeExternalResourceUrl("//else.example/x", { ...allowed, allowProxy: true, proxy })).toBe(
    "proxied https://else.example/x",
  );
  expect(safeExternalResourceUrl("//else.example/x", { ...allowed, proxy })).toBe("");
});
