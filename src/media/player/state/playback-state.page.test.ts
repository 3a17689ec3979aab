/*
 * Checks how playback states are parsed, compared by time and announced, and how the choices in
 * them reach the device's storage. Parsing is tested by overriding single fields of one valid
 * `source`. The later tests pass states and preferences through the real local storage, which is
 * emptied before each test, and read them back under the account's hash.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { BookmarksState } from "../../../server/state/index.ts";
import {
  announceRemotePlayback,
  keySuffixedStorage,
  type PlaybackState,
  parseProviderFilter,
  playbackStateEvent,
  readAccountPlayback,
  readFolderOrder,
  readPlaybackPreferences,
  savePlaybackPreferences,
} from "./index.ts";
import { parsePlaybackState } from "./playback-state.ts";

const HASH = "a".repeat(30);

beforeEach(() => {
  localStorage.clear();
  // Unreadable JSON and a blocked storage are reported with a warning, which would clutter the
  // output here.
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

const source = {
  owner: "a",
  mode: "folder",
  stackId: 12,
  root: "3",
  parent: "3",
  order: "4",
  position: "7.5",
  at: "100",
};

it("parses states written by servers and older pages", () => {
  const state = {
    ...{ owner: "a", stackId: "12", root: "3", parent: "3", order: 4, mode: "folder", position: 7.5 },
    ...{ playing: false, loop: false, providers: null, at: 100 },
  };
  // The text "true" doesn't count as playing, because flags must be real booleans. The missing
  // `loop` becomes false, and missing providers become null rather than an empty list.
  expect(parsePlaybackState({ ...source, playing: "true" })).toEqual(state);
  expect(parsePlaybackState(JSON.stringify(source))).toEqual(state);
});

// Ids given as text may have at most 11 digits, while numbers need only be safe integers of 0 or
// more, so the same 12 digits fail as text and pass as a number. An empty order would convert to
// 0, so it is treated as missing, which also clears the parent.
it.each<[object, Partial<PlaybackState>]>([
  [{ stackId: null }, { stackId: null, root: null, parent: null, order: null }],
  [{ stackId: 5.5 }, { stackId: null }],
  [{ stackId: "123456789012" }, { stackId: null }],
  [{ stackId: 123456789012 }, { stackId: "123456789012" }],
  [{ stackId: 0 }, { stackId: "0", root: "3" }],
  [{ order: "" }, { parent: null, order: null }],
  [{ position: -3 }, { position: 0 }],
  [
    { position: "soon", at: "later" },
    { position: 0, at: 0 },
  ],
])("parses %j as %j", (given, expected) => {
  expect(parsePlaybackState({ ...source, ...given })).toMatchObject(expected);
});

// "[]" is valid JSON and an object, but has no owner, so it fails later than "{", which can't be
// parsed.
it.each([null, "{", "[]", { ...source, owner: 5 }, { ...source, mode: "sideways" }])(
  "rejects %j as a state",
  (value) => {
    expect(parsePlaybackState(value)).toBeNull();
  },
);

// Duplicates and unknown names are dropped, and the result has a fixed order. "none" gives way to
// a real provider. Null means that the value is no filter at all, unlike the empty list.
it.each([
  ["", []],
  ["twitch,soundcloud,twitch,radio", ["soundcloud", "twitch"]],
  [["none"], ["none"]],
  [["none", "vimeo"], ["vimeo"]],
  [5, null],
])("parses the filter %j as %j", (value, expected) => {
  expect(parseProviderFilter(value)).toEqual(expected);
});

it("adopts states that aren't older, announces them to the page, and keeps preferring them", () => {
  const state = { hash: HASH } as BookmarksState;
  const heard: number[] = [];
  const listen = ({ detail }: CustomEvent<PlaybackState>) => heard.push(detail.at);
  window.addEventListener(playbackStateEvent, listen);
  const announce = (at: number, more = {}) => announceRemotePlayback(state, { ...source, at, ...more });
  announce(100);
  // 99 is older than the known 100, so nothing is stored or dispatched. The next state has the
  // same time and is still adopted, hence two events with 100.
  expect(announce(99, { mode: "off" })).toBeNull();
  announce(100, { mode: "shuffle", loop: true, providers: ["vimeo"] });
  window.removeEventListener(playbackStateEvent, listen);
  expect(heard).toEqual([100, 100]);
  expect(readAccountPlayback(state)).toMatchObject({ mode: "shuffle", at: 100 });
  expect(readPlaybackPreferences(window, HASH)).toEqual({ mode: "shuffle", loop: true, providers: ["vimeo"] });
  expect(announceRemotePlayback(undefined, source)).toBeNull();
});

it("remembers one order for trees and one for single folders, separately for each account", () => {
  savePlaybackPreferences({ mode: "folderShuffle", folderOrder: "shuffle", loop: "yes" }, window, HASH);
  // Neither value replaces a remembered order: "off" isn't an order for single folders, and
  // "folder" isn't one for trees.
  savePlaybackPreferences({ mode: "off", folderOrder: "folder" }, window, HASH);
  expect([readFolderOrder(window, HASH), readFolderOrder(window, HASH, true)]).toEqual(["shuffle", "folderShuffle"]);
  expect(readFolderOrder(window, "b".repeat(30))).toBe("recursive");
  expect(Object.keys(localStorage).every((key) => key.endsWith(`:${HASH}`))).toBe(true);
});

it("works without a storage", () => {
  const blocked = {
    // Throws on access to the property itself, before any key is read. Saving then does nothing,
    // and reading returns the defaults.
    get localStorage(): Storage {
      throw new DOMException("Blocked", "SecurityError");
    },
  };
  expect(keySuffixedStorage(blocked, HASH)).toBeNull();
  expect(keySuffixedStorage(window, "")).toBeNull();
  savePlaybackPreferences({ mode: "off" }, blocked, HASH);
  expect(readPlaybackPreferences(blocked, HASH)).toEqual({ mode: null, loop: false, providers: [] });
});
