import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { insertItem, LINK, removeItem, type StackMap, type StackRecord } from "../../../../shared/bookmarks/index.ts";
import type { PlaybackState } from "../../../../shared/protocol/index.ts";
import "../../../core/styles/base.css";
import { installPagePlugins } from "../../../core/page-plugins/index.ts";
import { q } from "../../../core/q/index.ts";
import { row as listRow, openLists } from "../../../lists/lists-fixture.ts";
import { startAccountTest } from "../../../server/requests/account-fixture.ts";
import { account } from "../../../server/state/index.ts";
import { detectEmbed, isPlayerInUse } from "../../embeds/index.ts";
import type { MediaItem, MediaRowOptions, RowSession, TrackRequest } from "../../types/index.ts";
import { attachPlaybackTransport, PlaybackSessionId } from "../state/index.ts";
import { installMediaSessions } from "./index.ts";
import { pageSessions } from "./page-sessions.ts";

installPagePlugins();

/** A page with rows whose players react immediately */
interface Track {
  id: number;
  session: RowSession;
  player: { position: number; play(): Promise<void>; pause(): void; restart(): void; seek(seconds: number): void };
  row: HTMLElement;
  /** Ends like a video that has played to its end. */
  end(): void;
}

const SUN = { id: 1, value: "https://a.example/sun.mp4" };
const BROKEN = { id: 2, value: "https://a.example/broken.mp4" };
const SEA = { id: 3, value: "https://a.example/sea.mp4" };
/** Its player can't be controlled. */
const TALK = { id: 4, value: "https://vimeo.com/123" };

/** The other windows of the application */
const requestMediaTrack = vi.fn(async () => true);
const setMediaActive = vi.fn();
const setMediaPlayback = vi.fn();
let giveSoundAway = (_isGiven: boolean) => {};
/** Turns the window into the small player. */
let shrink = (_isSmall: boolean) => {};
/** Receives whether an ended session may return to its details */
const onDispose = vi.fn();
globalThis.dovenixDesktop = {
  onMediaPlayerBlocked(tell: (isBlocked: boolean, source: null) => void) {
    giveSoundAway = (isGiven) => tell(isGiven, null);
    giveSoundAway(false);
    return () => {};
  },
  onMediaCompact(tell: typeof shrink) {
    shrink = tell;
    return () => {};
  },
  closeMediaWindow: async () => true,
  requestMediaTrack,
  setMediaActive,
  setMediaPlayback,
} as unknown as typeof globalThis.dovenixDesktop;

const send = vi.fn();
const beforeNavigate = vi.fn(async () => {});
let tree: StackMap;
let tracks: Track[];
/** The stored playback state of the account */
let stored: PlaybackState | null;
/** Delays the row of the next track. */
let opening: Promise<unknown>;

const recordOf = (id: number) => tree[0]![id]![0];
const last = () => tracks.at(-1)!;
const plays = () => {
  const { current } = pageSessions;
  return current?.playback.playing ? Number(current.item.stack_id) : null;
};
const sent = () => send.mock.calls.map(([, action, { playing, position }]) => [action, playing, position]);
const press = (control: string) => {
  const buttons = document.querySelectorAll<HTMLElement>(`[data-control="${control}"]`);
  [...buttons].findLast((button) => button.checkVisibility())!.click();
};
const message = () => document.querySelector(".media-control-status")?.textContent;
const changeTree = () => window.dispatchEvent(new CustomEvent("dovenix-bookmark-tree-change"));

function open(item: MediaItem, options: Partial<MediaRowOptions> = {}, place = document.body): Track {
  const row = document.createElement("div");
  const holder = document.createElement("div");
  holder.append(row);
  place.append(holder);
  let session: RowSession | null = null;
  const loadTrack = async (next: MediaItem, request: TrackRequest) => {
    await opening;
    open(next, { ...request, background: true });
    return true;
  };
  const all = { ...options, source: item, root: "0", viewRoot: "0", initialQueue: null, beforeNavigate, loadTrack };
  const isCurrent = () => row.isConnected || session?.retaining !== false;
  const consent = () => ({ epoch: "1", enabled: true, choices: { directVideo: "allow", vimeo: "allow" } as const });
  session = installMediaSessions().createMediaSession(detectEmbed(item.value)!, all, isCurrent, consent, onDispose);
  const report = (playing: boolean) => session!.onState({ playing });
  const player: Track["player"] = {
    position: 0,
    async play() {
      if (item.value === BROKEN.value) throw new Error("There is no such film.");
      report(true);
    },
    pause: () => report(false),
    restart: () => (player.position = 0),
    seek: (seconds) => (player.position = seconds),
  };
  const end = () => {
    player.position = 60;
    report(false);
    session!.onEnded();
  };
  tracks.push({ id: Number(item.stack_id), session: session!, player, row, end });
  session!.attach(row, all);
  if (options.resume || options.deferred || item.value === TALK.value) return last();
  session!.setController(player);
  if (session!.autoplay) player.play().catch(() => session!.onWidgetState("error"));
  return last();
}

beforeEach(() => {
  startAccountTest();
  localStorage.clear();
  tree = {};
  for (const { id, value } of [SUN, BROKEN, SEA]) {
    const record = { stack_id: id, parent_id: 0, is_url: LINK, value, nickname: `Film ${id}`, tags: "" };
    insertItem(tree, record as StackRecord, "end");
  }
  Object.assign(account, {
    stack: tree,
    settings: { config: {}, ui: {}, media: {} },
    layout: "user",
    unloading: false,
  });
  account.proc.search = {};
  tracks = [];
  stored = null;
  opening = Promise.resolve();
  send.mockReset().mockImplementation(async () => ({ success: "true", mediaPlayback: stored }));
  beforeNavigate.mockClear();
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "warn").mockImplementation(() => {});
  installMediaSessions();
  attachPlaybackTransport({
    target: window,
    send,
    setInterval: (action, milliseconds) => setInterval(action, milliseconds),
    clearInterval: (timer) => clearInterval(timer),
  });
});
afterEach(() => {
  document.body.replaceChildren();
  for (const session of [...pageSessions.live]) session.dispose();
});

it("continues with the next playable track until there is none left", async () => {
  const sun = open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  sun.end();
  await expect.poll(plays).toBe(SEA.id);
  // The first film was visible in its details, where there is no place for the second one.
  expect(pageSessions.current!.floating).toBe(true);
  expect(sent().slice(0, 3)).toEqual([
    ["read", undefined, undefined],
    ["start", true, 0],
    ["report", false, 60],
  ]);
  expect(document.querySelectorAll(".media-surface")).toHaveLength(1);
  // The next time, it starts at its beginning, wherever that is.
  expect(sent()).toContainEqual(["report", false, 0]);
  last().end();
  await vi.waitFor(() => expect(sent().at(-1)).toEqual(["report", false, 0]));
  expect(plays()).toBeNull();
});

it("is in use while the user listens to what they have started, but not while the queue continues by itself", async () => {
  const state = () => [plays(), isPlayerInUse()];
  open(recordOf(SUN.id));
  press("play");
  await expect.poll(state).toEqual([SUN.id, true]);
  last().end();
  await expect.poll(state).toEqual([SEA.id, false]);
  last().player.pause();
  press("play");
  await expect.poll(state).toEqual([SEA.id, true]);
  pageSessions.current!.queue.setMode("repeatTrack");
  last().end();
  await expect.poll(state).toEqual([SEA.id, false]);
  press("next");
  await expect.poll(state).toEqual([SUN.id, true]);
  last().session.endInRow();
  expect(state()).toEqual([null, false]);
});

it("shows a player in which the user has to press play", async () => {
  insertItem(tree, { ...recordOf(SEA.id), stack_id: TALK.id, value: TALK.value }, "end");
  const sea = open(recordOf(SEA.id));
  press("play");
  await expect.poll(plays).toBe(SEA.id);
  sea.end();
  await expect.poll(() => last().id).toBe(TALK.id);
  last().session.onWidgetState("ready");
  expect([pageSessions.current!.floating, message()]).toEqual([true, expect.stringContaining("press play")]);
  expect(document.querySelector("[data-control=play]")!.getAttribute("aria-label")).toBe("Play in the player");
  // The tray can't control it either.
  expect(setMediaPlayback).toHaveBeenLastCalledWith(null);
});

it("retries a failed track only on request, and ends with the last one", async () => {
  removeItem(tree, recordOf(SEA.id));
  const opened = () => tracks.map(({ id }) => id);
  open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  last().end();
  await expect.poll(opened).toEqual([SUN.id, BROKEN.id]);
  await vi.waitFor(() => expect(pageSessions.current?.tracks.isRunning).toBe(false));
  expect(plays()).toBeNull();

  // Pressing a button goes back to the first track; a repeating queue skips tracks that have failed.
  press("next");
  await expect.poll(opened).toEqual([SUN.id, BROKEN.id, SUN.id]);
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  pageSessions.current!.queue.loop = true;
  last().end();
  await expect.poll(opened).toEqual([SUN.id, BROKEN.id, SUN.id, BROKEN.id, SUN.id]);
  await expect.poll(plays).toBe(SUN.id);
  last().end();
  await expect.poll(plays).toBe(SUN.id);
  expect(opened()).toHaveLength(5);
});

it("keeps its place in the queue if the next track can't load because there is no network", async () => {
  open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  const onLine = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  last().end();
  await expect.poll(() => last().id).toBe(BROKEN.id);
  await vi.waitFor(() => expect(pageSessions.current?.tracks.isRunning).toBe(false));
  expect([plays(), last().id]).toEqual([null, BROKEN.id]);
  onLine.mockRestore();
  press("play");
  await expect.poll(plays).toBe(SEA.id);
});

it("continues a paused track without a network", async () => {
  const { player } = open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  player.pause();
  const onLine = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  onTestFinished(() => onLine.mockRestore());
  send.mockRejectedValue(new TypeError("Failed to fetch"));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
});

it("keeps a track that aborts the request to play because it is still loading", async () => {
  const { player, session } = open(recordOf(SUN.id));
  const play = vi.spyOn(player, "play").mockRejectedValue(new DOMException("", "AbortError"));
  press("play");
  await vi.waitFor(() => expect(play).toHaveBeenCalled());
  session.onState({ playing: true });
  await expect.poll(plays).toBe(SUN.id);
  expect(tracks).toHaveLength(1);
});

it("skips failed tracks when going back", async () => {
  open(recordOf(SEA.id));
  press("play");
  await expect.poll(plays).toBe(SEA.id);
  press("previous");
  await expect.poll(plays).toBe(SUN.id);
});

it("keeps the focus on the button that was pressed", async () => {
  const sun = open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  sun.row.remove();
  sun.session.onDetailsChange();
  const next = document.querySelector<HTMLElement>(".pinned [data-control='next']")!;
  q(next).smartFocus({ keyboard: true });
  next.click();
  await expect.poll(plays).toBe(SEA.id);
  await vi.waitFor(() => expect(document.activeElement).toHaveProperty("dataset.control", "next"));
  expect(next.isConnected).toBe(false);
});

it("returns the focus to the lists when it is closed with the keyboard", async () => {
  await openLists([], { stack: tree });
  const { row, session } = open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  row.remove();
  session.onDetailsChange();
  q(document.querySelector<HTMLElement>(".pinned [data-control='closeWindow']")).smartFocus({ keyboard: true });
  press("closeWindow");
  expect([session.disposed, document.activeElement]).toEqual([true, listRow(SUN.id)]);
});

it("waits for the details only if they close", async () => {
  removeItem(tree, recordOf(BROKEN.id));
  const navigate = vi.fn(async (record: StackRecord) => void open(record, { autoplay: true }));
  open(recordOf(SUN.id), { navigate });
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  press("next");
  await expect.poll(() => navigate.mock.calls.length).toBe(1);
  expect(beforeNavigate).toHaveBeenCalledTimes(1);

  beforeNavigate.mockImplementation(() => new Promise(() => {}));
  last().session.dispose();
  const sea = open(recordOf(SEA.id));
  press("play");
  await expect.poll(plays).toBe(SEA.id);
  sea.row.remove();
  sea.session.onDetailsChange();
  press("next");
  await expect.poll(plays).toBe(SUN.id);
});

it.each([
  ["continues while others change the queue", () => (recordOf(SUN.id).nickname = "Another title"), SEA.id],
  ["ends when the next track no longer exists", () => removeItem(tree, recordOf(SEA.id)), SUN.id],
])("a change of tracks %s", async (_case, change, expected) => {
  removeItem(tree, recordOf(BROKEN.id));
  let arrive = () => {};
  opening = new Promise<void>((resolve) => (arrive = resolve));
  const sun = open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  sun.end();
  await vi.waitFor(() => expect(pageSessions.handover).not.toBeNull());
  change();
  changeTree();
  if (expected === SUN.id) expect(pageSessions.handover).toBeNull();
  else {
    arrive();
    await expect.poll(plays).toBe(expected);
  }
});

it.each(["plays", "has waited since the start of the page"])("stays closed when it %s", async (state) => {
  const isResumed = state !== "plays";
  const { player, row, session } = open(recordOf(SUN.id), isResumed ? { resume: { position: 40, at: 1 } } : {});
  if (!isResumed) {
    press("play");
    await expect.poll(plays).toBe(SUN.id);
    row.remove();
    session.onDetailsChange();
  }
  const pause = vi.spyOn(player, "pause");
  send.mockClear();
  press("closeWindow");
  await vi.waitFor(() => expect(sent()).toEqual([["stop", false, 0]]));
  expect(session.disposed).toBe(true);
  expect(pause).toHaveBeenCalledTimes(isResumed ? 0 : 1);
});

it("ends when the user unpins a player that isn't in the details of its track", () => {
  const { session } = open(recordOf(SUN.id), { resume: { position: 40, at: 1 } });
  press("options");
  expect(session.disposed).toBe(true);
});

it("counts as a player as soon as play is pressed, so that hiding the window keeps it on screen before the video has loaded", async () => {
  const { player, session } = open(recordOf(SUN.id), { resume: { position: 40, at: 1 } });
  let isAsked = false;
  const start = () => {
    session.setStartPlayback(null);
    isAsked = true;
  };
  session.setStartPlayback(start, true);
  setMediaPlayback.mockClear();
  press("play");
  await expect.poll(() => isAsked).toBe(true);
  pageSessions.current!.update();
  session.setController(player);
  await expect.poll(plays).toBe(SUN.id);
  expect(setMediaPlayback.mock.calls.map(([report]) => report?.playing)).toEqual([true]);
});

it("loads the next film of a paused player when it is shown", () => {
  const { session } = open(recordOf(SUN.id), { background: true, deferred: true });
  const load = vi.fn(() => session.setStartPlayback(null));
  session.setStartPlayback(load, true);
  expect(load).not.toHaveBeenCalled();
  press("video");
  expect(load).toHaveBeenCalledOnce();
});

it("doesn't play a track that another window is playing, or reports that this one plays something else", async () => {
  open(recordOf(SUN.id), { autoplay: false });
  giveSoundAway(true);
  onTestFinished(() => giveSoundAway(false));
  const notice = () => document.querySelector("#soft_message")?.textContent ?? "";
  const { session } = last();
  session.systemAction("play");
  await vi.waitFor(() => expect(requestMediaTrack).toHaveBeenCalledWith({ scope: account.url(), stackId: "1" }));
  expect([plays(), notice()]).toEqual([null, ""]);
  requestMediaTrack.mockResolvedValueOnce(false);
  session.systemAction("play");
  await expect.poll(notice).toContain("Another window is playing");
});

it("plays here once another window has released a track that was paused and hidden there", async () => {
  const { player, row, session } = open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  giveSoundAway(true);
  setMediaActive.mockClear();
  requestMediaTrack.mockImplementationOnce(async () => {
    giveSoundAway(false);
    return false;
  });
  session.systemAction("play");
  await expect.poll(plays).toBe(SUN.id);
  expect(setMediaActive).toHaveBeenCalledWith(true, account.url());

  // Pressing play once is enough for a paused player.
  player.pause();
  giveSoundAway(true);
  giveSoundAway(false);
  await player.play();
  expect(plays()).toBe(SUN.id);
  player.pause();
  // The user opens another link before it has started.
  press("play");
  row.remove();
  session.onDetailsChange();
  expect([session.disposed, pageSessions.current?.pinned]).toEqual([false, true]);
  await expect.poll(plays).toBe(SUN.id);
});

it("accepts the first click in a player that can't be controlled, unless another one may be playing", async () => {
  for (const id of [TALK.id, TALK.id + 1]) {
    insertItem(tree, { ...recordOf(SEA.id), stack_id: id, value: TALK.value }, "end");
  }
  const [talk, other] = [TALK.id, TALK.id + 1].map((id) => {
    const { session } = open(recordOf(id));
    const frame = document.createElement("iframe");
    const place = document.createElement("div");
    place.className = "linkDetailsEmbed";
    place.append(frame);
    session.host.append(place);
    return { frame, place, session };
  });
  const current = () => Number(pageSessions.current?.item.stack_id);
  window.focus();
  await userEvent.click(talk!.frame);
  await expect.poll(current).toBe(TALK.id);
  await userEvent.click(other!.place);
  await expect.poll(current).toBe(TALK.id + 1);
  expect(message()).toContain("press play");
  expect(talk!.session.disposed).toBe(true);
  await userEvent.click(other!.frame);
  await expect.poll(message).toBe("");

  // The small player shows the video, because the user has to press play in it.
  shrink(true);
  press("play");
  expect([pageSessions.current!.floating, message()]).toEqual([true, expect.stringContaining("press play")]);
  shrink(false);

  // Closing the player also ends the sound.
  setMediaActive.mockClear();
  press("closeWindow");
  expect([other!.session.disposed, setMediaActive.mock.lastCall]).toEqual([true, [false, account.url()]]);
});

it("continues in the panel while a search hides the lists", async () => {
  const { row } = open(recordOf(SUN.id));
  const search = (isOpen: boolean) => {
    row.hidden = isOpen;
    window.dispatchEvent(new Event("dovenix-search-mode-change"));
  };
  const isPinned = () => document.querySelector(".media-controls.pinned") !== null;
  search(true);
  expect(isPinned()).toBe(false);
  search(false);
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  search(true);
  expect([isPinned(), plays()]).toEqual([true, SUN.id]);
});

it("counts as a player while it is loading, and returns to its details when it is closed", async () => {
  const { session } = open(recordOf(SUN.id));
  for (const told of [setMediaPlayback, onDispose]) told.mockClear();
  session.setController(null);
  session.setStartPlayback(() => {});
  press("play");
  expect(setMediaPlayback).toHaveBeenLastCalledWith(expect.objectContaining({ playing: true }));
  shrink(true);
  press("closeWindow");
  await expect.poll(() => session.disposed).toBe(true);
  expect(onDispose).toHaveBeenLastCalledWith(true);
});

it("stays silent if pause was pressed before its player had loaded", async () => {
  const { player, session } = open(recordOf(SUN.id));
  session.setController(null);
  const start = vi.fn(() => session.setStartPlayback(null, true));
  session.setStartPlayback(start);
  press("play");
  await expect.poll(() => start.mock.calls.length).toBe(1);
  press("play");
  session.setController(player);
  await player.play();
  expect(plays()).toBeNull();
  await player.play();
  expect(plays()).toBe(SUN.id);
});

it("continues where another device has stopped, and says so if the position isn't known", async () => {
  const elsewhere = { owner: "another", stackId: "1", root: "0", parent: "0", order: 1, mode: "folder" } as const;
  stored = { ...elsewhere, position: 40, playing: false, loop: false, providers: [], at: 5 };
  const { player, session } = open(recordOf(SUN.id));
  press("play");
  await expect.poll(plays).toBe(SUN.id);
  await expect.poll(() => player.position).toBe(40);
  expect(sent().at(-1)).toEqual(["start", true, 40]);

  player.pause();
  send.mockRejectedValue(new Error("There is no network."));
  press("play");
  await expect.poll(message).toContain("Please try again");
  expect(session.retaining).toBe(false);
  // What has been played here since then only applies to this page.
  stored = { ...stored, owner: PlaybackSessionId, position: 3, at: 9 };
  send.mockImplementation(async () => ({ success: "true", mediaPlayback: stored }));
  player.position = 50;
  press("play");
  await expect.poll(() => session.retaining).toBe(true);
  expect(player.position).toBe(50);
});
