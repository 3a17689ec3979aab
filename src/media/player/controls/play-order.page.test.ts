/*
 * Checks the rules of the play order without any page elements: the summary and icon of an order,
 * and how clicks change the filter of providers. Each row of the table overrides a few fields of a
 * plain folder order.
 */
import { expect, it } from "vitest";
import { NO_PROVIDER } from "../../../../shared/protocol/index.ts";
import { orderIcon, orderSummary, type PlayOrder, toggleAllProviders, toggleProvider } from "./play-order.ts";

const folder: PlayOrder = { folderPin: null, loop: false, playbackMode: "folder", providers: [], searchPlayback: null };
/**
 * In a replacement string, `$&` would insert the matched text, so this path shows that it is
 * inserted literally.
 */
const folderPin = { id: "7", path: "Films / $& evening" };
const results = { continuous: true, shuffle: true, loop: true };

// Some rows set fields that must not show up: `loop` has no effect with "off", and a pin is left
// out unless the order goes through all folders.
it.each<[summary: string, icon: string, order: Partial<PlayOrder>]>([
  ["Play order: This track once", "single", { playbackMode: "off", loop: true }],
  ["Play order: Repeat this track", "single", { playbackMode: "repeatTrack", folderPin }],
  ["Play order: This folder · Repeat", "folder", { loop: true, folderPin }],
  ["Play order: This folder · Shuffle", "folder", { playbackMode: "folderShuffle" }],
  ["Play order: All folders · Start folder: Films / $& evening", "tree", { playbackMode: "recursive", folderPin }],
  ["Search results: Continue playing · Shuffle · Repeat", "search", { playbackMode: "off", searchPlayback: results }],
  ["Search results: Repeat this track", "single", { searchPlayback: { ...results, continuous: false } }],
])("names an order %s", (summary, icon, order) => {
  expect([orderSummary({ ...folder, ...order }), orderIcon({ ...folder, ...order })]).toEqual([summary, icon]);
});

it("maintains a filter of providers with all, some or none selected", () => {
  const choices = ["a", "b", "c"].map((value) => ({ value, label: value }));
  expect(toggleProvider([], choices, "b")).toEqual(["a", "c"]);
  // In the order of the choices, not of the filter
  expect(toggleProvider(["c"], choices, "a")).toEqual(["a", "c"]);
  // Adding the last missing provider gives the empty filter, which means all, rather than a full
  // list.
  expect(toggleProvider(["c", "a"], choices, "b")).toEqual([]);
  expect(toggleProvider(["b"], choices, "b")).toEqual([NO_PROVIDER]);
  expect(toggleProvider([NO_PROVIDER], choices, "b")).toEqual(["b"]);
  expect(toggleAllProviders([], choices)).toEqual([NO_PROVIDER]);
  expect(toggleAllProviders(["b"], choices)).toEqual([]);
});
