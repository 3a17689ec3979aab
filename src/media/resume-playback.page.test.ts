import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insertItem, LINK, removeItem, type StackMap, type StackRecord } from "../../shared/bookmarks/index.ts";
import type { DovenixDesktop, MediaSource } from "../../shared/desktop/index.ts";
import type { PlaybackState } from "../../shared/protocol/index.ts";
import { startAccountTest } from "../server/requests/account-fixture.ts";
import { account } from "../server/state/index.ts";
import { mediaRowHooks } from "./embeds/index.ts";
import {
  announceRemotePlayback,
  currentAccountGuard,
  readPlaybackPreferences,
  savePlaybackPreferences,
} from "./player/state/index.ts";
import { followStoredPlayback, itemToResume } from "./resume-playback.ts";

const mountMediaRow = vi.fn();
const pingUpdate = vi.fn(async () => {});
let tree: StackMap;
let setBlocked: (blocked: boolean, source: MediaSource | null) => void;

const state = (stackId: string | null, at: number, more: Partial<PlaybackState> = {}): PlaybackState => ({
  ...{ owner: "another", stackId, root: "0", parent: "0", order: Number(stackId), mode: "folder", position: 40 },
  ...{ playing: false, loop: false, providers: [], at, ...more },
});
const mounted = () => mountMediaRow.mock.calls.map(([, address, { resume }]) => [address.split("/").at(-1), resume]);

// The page asks once and then receives updates.
globalThis.dovenixDesktop = {
  onMediaPlayerBlocked(callback) {
    setBlocked = callback;
    callback(false, null);
    return () => {};
  },
} as Partial<DovenixDesktop> as DovenixDesktop;

beforeEach(() => {
  startAccountTest();
  tree = {};
  for (const stack_id of [1, 2, 3]) {
    const value = `https://a.example/${stack_id}.${stack_id === 2 ? "html" : "mp4"}`;
    insertItem(tree, { stack_id, parent_id: 0, is_url: LINK, value } as StackRecord, "end");
  }
  const mediaEmbedConsent = JSON.stringify({ epoch: "1", choices: { directVideo: "allow" } });
  const settings = { config: { mediaEmbed: 1, mediaEmbedConsent }, media: {} };
  Object.assign(account, { stack: tree, settings, layout: "user", unloading: false });
  account.proc.sync = { pingUpdate };
  mediaRowHooks.loadMediaRow = async () => ({ mountMediaRow });
  vi.clearAllMocks();
});
afterEach(() => {
  delete mediaRowHooks.loadMediaRow;
  setBlocked?.(false, null);
});

it("restores what was played, or the item that has replaced it", () => {
  const found = (id: string) => {
    const { item, position } = itemToResume(state(id, 1)) ?? {};
    return item && [item.stack_id, position];
  };
  expect([found("1"), found("2")]).toEqual([[1, 40], undefined]);
  removeItem(tree, tree[0]![1]![0]);
  // The next item can't be played.
  expect([found("1"), itemToResume(state(null, 1))]).toEqual([[3, 0], null]);
});

it("waits while another window is playing, and then restores the account's latest state", async () => {
  const visit = new AbortController();
  const view = currentAccountGuard()!;
  account.settings.media["playback"] = JSON.stringify(state("1", 1));
  savePlaybackPreferences({ mode: "shuffle" }, window, account.hash);
  followStoredPlayback(view, visit.signal);
  // The order that another device has chosen since this one was last used
  expect(readPlaybackPreferences(window, account.hash).mode).toBe("folder");
  await vi.waitFor(() => expect(mounted()).toEqual([["1.mp4", { position: 40, at: 1 }]]));

  setBlocked(true, null);
  announceRemotePlayback(account, state("1", 2));
  // The other window continues with another track, and is closed.
  setBlocked(true, { scope: "", stackId: "3" });
  pingUpdate.mockImplementation(async () => void announceRemotePlayback(account, state(null, 3)));
  setBlocked(false, null);
  await vi.waitFor(() => expect(pingUpdate).toHaveBeenCalledTimes(1));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(mounted()).toHaveLength(1);

  setBlocked(true, null);
  announceRemotePlayback(account, state("1", 4));
  pingUpdate.mockImplementation(async () => {
    account.settings.media["playback"] = JSON.stringify(state("3", 5));
  });
  setBlocked(false, null);
  await vi.waitFor(() => expect(mounted().at(-1)).toEqual(["3.mp4", { position: 40, at: 5 }]));
  visit.abort();
});
