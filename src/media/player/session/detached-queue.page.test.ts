import { beforeEach, expect, it } from "vitest";
import { FOLDER, insertItem, LINK, type StackMap, type StackRecord } from "../../../../shared/bookmarks/index.ts";
import { startAccountTest } from "../../../server/requests/account-fixture.ts";
import { account } from "../../../server/state/index.ts";
import { savePlaybackPreferences } from "../state/index.ts";
import { detachedQueue } from "./detached-queue.ts";

const film = (id: number) => `https://a.example/${id}.mp4`;

/** The video 1, the folder 10 with 11 and 12, and 2 */
beforeEach(() => {
  startAccountTest();
  localStorage.clear();
  const tree: StackMap = {};
  for (const [stack_id, parent_id] of [
    [1, 0],
    [10, 0],
    [2, 0],
    [11, 10],
    [12, 10],
  ] as const) {
    const is_url = stack_id === 10 ? FOLDER : LINK;
    insertItem(tree, { stack_id, parent_id, is_url, value: is_url ? film(stack_id) : "" } as StackRecord, "end");
  }
  const mediaEmbedConsent = JSON.stringify({ epoch: "1", choices: { directVideo: "allow", vimeo: "deny" } });
  const settings = { config: { mediaEmbed: 1, mediaEmbedConsent }, media: {}, ui: {} };
  Object.assign(account, { stack: tree, settings, layout: "user" });
  account.proc.search = {};
});

const begin = (folder: string | null, direction?: 1 | -1) => {
  const { controls, queue } = detachedQueue("0", folder, direction)!;
  return [queue && Number(queue.item.stack_id), queue?.folderPinId ?? null, controls.canPlay];
};

it("starts with the open folder, and stays in it", () => {
  expect([begin(null, 1), begin("10", 1), begin("10", -1)]).toEqual([
    [1, null, true],
    [11, "10", true],
    [12, "10", true],
  ]);
  savePlaybackPreferences({ mode: "folder" }, window, account.hash);
  expect(begin("10", 1)).toEqual([11, null, true]);
});

it("starts with the search results", () => {
  account.proc.search.mediaResults = [12, 2].map((id) => {
    return { stack_id: String(id), parent_id: 0, points: 1, value: film(id) };
  });
  expect(begin("10", 1)).toEqual([12, null, true]);
  expect(detachedQueue("0", "10")!.controls.searchPlayback).toEqual({ continuous: true, shuffle: false, loop: false });
});

it("offers only what the user has allowed", () => {
  const { choices } = detachedQueue("0", null)!.controls;
  expect(choices.map(({ value }) => value)).not.toContain("vimeo");
  savePlaybackPreferences({ providers: ["none"] }, window, account.hash);
  expect(begin(null, 1)).toEqual([null, null, false]);
  savePlaybackPreferences({ providers: [] }, window, account.hash);
  account.settings.config["mediaEmbed"] = 0;
  expect(begin(null, 1)).toEqual([null, null, false]);
});
