import { beforeEach, expect, it } from "vitest";
import type { PlaybackAnswer, PostOf } from "../../shared/protocol/index.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

let server: TestServer;
let device: TestDevice;
let hash: string;
let film: number;

type Post = PostOf<"mediaPlayback">;
type Reply = PlaybackAnswer & { updateSync?: unknown[] };

beforeEach(async () => {
  server = testServer();
  device = new TestDevice(server);
  hash = await device.register("ada");
  const value = encodeURIComponent(encodeURIComponent("https://a.example/film.mp4"));
  const answer = await device.post("new", { parent_id: 0, nickname: "Film", is_url: "true", value }, hash);
  film = "stack_id" in answer ? answer.stack_id : 0;
});

const post = async (owner: string, action: Post["action"], more: Partial<Post> = {}) =>
  (await device.post("mediaPlayback", { action, owner, ...more }, hash)) as Reply;
const playing = (more: Partial<Post> = {}) =>
  ({
    stack_id: film,
    root: 0,
    mode: "recursive",
    loop: 0,
    providers: "all",
    position: "40.5",
    playing: 1,
    ...more,
  }) as const;

it("stores what is playing with the item's position, and returns it to the next page", async () => {
  expect(await post("", "read")).toEqual({ success: "true", mediaPlayback: null });
  expect(await post("a", "start", playing())).toMatchObject({ previous: null });
  server.clock.now += 1000;
  const state = {
    ...{ owner: "a", stackId: String(film), root: "0", parent: "0", order: 1, mode: "recursive", position: 40.5 },
    ...{ playing: true, loop: false, providers: [], at: server.clock.now },
  };
  expect(await post("a", "report", playing())).toMatchObject({ mediaPlayback: state });
  expect(await post("", "read")).toEqual({ success: "true", mediaPlayback: state });
  const loaded = await device.post("load", {}, hash);
  expect("settings" in loaded && JSON.parse(String(loaded.settings.media["playback"]))).toEqual(state);

  // The clock may stand still or be set back.
  server.clock.now -= 60_000;
  const next = await post("b", "start", playing({ position: "0" }));
  expect(next).toMatchObject({ previous: state, mediaPlayback: { owner: "b", at: state.at + 1 } });
});

it("lets one page play; another page's reports only count once the first is silent", async () => {
  await post("a", "start", playing());
  expect(await post("b", "report", playing())).toMatchObject({ superseded: true, mediaPlayback: { owner: "a" } });
  server.clock.now += 30_000;
  expect(await post("b", "report", playing())).not.toHaveProperty("superseded");
  await post("b", "report", playing({ playing: 0 }));
  expect(await post("a", "report", playing())).toMatchObject({ mediaPlayback: { owner: "a" } });
});

it("distinguishes changed settings from playing; only the latter stops the player elsewhere", async () => {
  const filter = { mode: "shuffle", loop: 1, providers: "twitch,youtube" } as const;
  const chosen = {
    mode: "shuffle",
    loop: true,
    providers: ["youtube", "twitch"],
    stackId: String(film),
    position: 40.5,
  };
  await post("a", "start", playing());
  expect(await post("a", "prefs", filter)).toMatchObject({ mediaPlayback: { ...chosen, owner: "a", playing: true } });
  expect(await post("b", "partial", filter)).toMatchObject({ mediaPlayback: { ...chosen, owner: "b", playing: true } });
  expect(await post("c", "prefs", filter)).toMatchObject({ mediaPlayback: { ...chosen, owner: "c", playing: false } });
  expect(await post("c", "stop", playing())).toMatchObject({
    mediaPlayback: { stackId: null, root: null, playing: false },
  });
  expect(await post("a", "report", playing({ providers: "none" }))).toMatchObject({
    mediaPlayback: { owner: "a", stackId: String(film), providers: ["none"] },
  });
});

it("notifies other windows of changes, but not of a changed position alone", async () => {
  const events = async (action: Post["action"], more: Partial<Post>) => {
    const { seq } = server.database.one<{ seq: number }>("SELECT max(seq) AS seq FROM event")!;
    return (await post("a", action, { ...playing(), ...more, sync: seq })).updateSync;
  };
  expect(await events("start", {})).toMatchObject([
    { table: "settings", event_action: "edit", key: "mediaPlayback", value: { stackId: String(film), playing: true } },
  ]);
  expect(await events("report", { position: "60.5" })).toEqual([]);
  expect(await events("report", { playing: 0 })).toHaveLength(1);
  expect(await events("prefs", { providers: "vimeo" })).toHaveLength(1);
});

it("remembers the position of an item that was deleted while it was playing", async () => {
  await post("a", "start", playing());
  await device.post("remove", { stack_id: film }, hash);
  expect(await post("a", "report", playing())).toMatchObject({ mediaPlayback: { parent: "0", order: 1 } });
  expect(await post("a", "report", playing({ stack_id: film + 1 }))).toMatchObject({
    mediaPlayback: { parent: null, order: null },
  });
});

it.each([{ stack_id: undefined }, { owner: "" }, { mode: "sideways" as "off" }])("refuses %j", async (more) => {
  expect(await post("a", "start", playing(more))).toMatchObject({ success: "false" });
  expect(await post("", "read")).toMatchObject({ mediaPlayback: null });
});
