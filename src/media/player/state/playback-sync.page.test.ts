import { beforeEach, expect, it, vi } from "vitest";
import type { PlaybackAnswer } from "../../../../shared/protocol/index.ts";
import {
  type AccountGuard,
  attachPlaybackTransport,
  type PlaybackEvent,
  PlaybackSessionId,
  type PlaybackSnapshot,
  type PlaybackState,
  playbackStateEvent,
  readRemotePlayback,
  registerPlaybackSession,
  reportPlaybackEvent,
} from "./index.ts";

/** A page with one player, a server that answers when told to, and a clock controlled by the test */
let target: EventTarget;
let timers: Map<number, { action(): void; every: number }>;
let clock: number;
let guard: AccountGuard;
let isOpen: boolean;
let answer: () => PlaybackAnswer | Promise<PlaybackAnswer>;
let played: PlaybackSnapshot;

const send = vi.fn();
const session = {
  get view() {
    return guard;
  },
  snapshot: () => played,
  sample: () => played,
  preferences: () => null,
  prefs: vi.fn(),
  stop: vi.fn(),
  remote: vi.fn(),
  claimed: vi.fn(),
};

const state = (at: number, more: Partial<PlaybackState> = {}): PlaybackState => ({
  ...{ owner: "another", stackId: "5", root: "0", parent: "0", order: 1, mode: "folder", position: 40 },
  ...{ playing: true, loop: false, providers: [], at, ...more },
});
const own = (at: number) => state(at, { owner: PlaybackSessionId });

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  target = new EventTarget();
  timers = new Map();
  clock = 1000;
  isOpen = true;
  guard = { hash: "a", url: "", isCurrent: () => isOpen, pending: Promise.resolve(), started: false };
  answer = () => ({ success: "true", mediaPlayback: own(10) });
  const { owner: _owner, at: _at, ...snapshot } = state(0, { position: 10 });
  played = snapshot;
  send.mockImplementation(async () => answer());
  let timer = 0;
  attachPlaybackTransport({
    target,
    send,
    now: () => clock,
    setInterval(action, every) {
      timers.set(++timer, { action, every });
      return timer as unknown as ReturnType<typeof setInterval>;
    },
    clearInterval: (timer) => timers.delete(timer as unknown as number),
  });
  return registerPlaybackSession(session);
});

const report = (event: PlaybackEvent) => reportPlaybackEvent(session, event);
const sent = () => send.mock.calls.map(([, action, { playing, position }]) => [action, playing, position]);
const announce = (detail: PlaybackState) => target.dispatchEvent(new CustomEvent(playbackStateEvent, { detail }));
/** Waits for everything that doesn't depend on a timer. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

async function beat(): Promise<void> {
  for (const { action, every } of [...timers.values()]) if (every === 20_000) action();
  await settle();
}

/** Advances the clock by a second, with the player at this position. */
async function second(position: number): Promise<void> {
  clock += 1000;
  played = { ...played, position };
  for (const { action, every } of [...timers.values()]) if (every === 1000) action();
  await settle();
}

it("reports a start, then at regular intervals until the player is paused", async () => {
  await report("play");
  await beat();
  played = { ...played, playing: false };
  await report("pause");
  await beat();
  expect(sent()).toEqual([
    ["start", true, 10],
    ["report", true, 10],
    ["report", false, 10],
  ]);
});

it("doesn't queue up regular reports while the network is down, and keeps the order of reports", async () => {
  await report("play");
  let arrive = (_answer: PlaybackAnswer) => {};
  answer = () => new Promise((resolve) => (arrive = resolve));
  await beat();
  await beat();
  const pause = report("pause");
  await settle();
  expect(sent()).toHaveLength(2);
  answer = () => ({ success: "true", mediaPlayback: own(11) });
  arrive({ success: "true", mediaPlayback: own(11) });
  await pause;
  expect(sent().slice(1)).toEqual([
    ["report", true, 10],
    ["report", false, 10],
  ]);
});

it.each([
  [true, 13.6, true],
  [true, 13.4, false],
  [true, 8.9, true],
  [false, 12.6, true],
  [false, 12.4, false],
])("detects whether the user has sought: playing %s, from 10 to %d", async (playing, position, isJump) => {
  await report("play");
  played = { ...played, playing };
  await second(10);
  await second(position);
  expect(sent()).toHaveLength(isJump ? 2 : 1);
});

it("reports a second jump three seconds after the first, but not a change to another item", async () => {
  await report("play");
  await second(10);
  for (const position of [50, 90, 91]) await second(position);
  expect(sent()).toHaveLength(2);
  await second(92);
  expect(sent()[2]).toEqual(["report", true, 92]);
  played = { ...played, stackId: "6" };
  await second(0);
  expect(sent()).toHaveLength(3);
});

it("stops for a player that is playing elsewhere, but not for one that is paused there", async () => {
  await report("play");
  announce(own(20));
  expect(session.prefs).not.toHaveBeenCalled();
  announce(state(21, { playing: false }));
  expect(session.stop).not.toHaveBeenCalled();
  expect(session.remote).toHaveBeenCalledOnce();
  await beat();
  expect(sent()).toHaveLength(2);
  announce(state(22));
  expect(session.stop).toHaveBeenCalledOnce();
  await beat();
  expect(sent()).toHaveLength(2);
});

it("stops if the server keeps another player's state", async () => {
  await report("play");
  answer = () => ({ success: "true", mediaPlayback: state(20), superseded: true });
  await beat();
  expect(session.stop).toHaveBeenCalledWith(state(20));
});

it.each([
  [
    "the player that started last wins",
    state(11),
    { mediaPlayback: own(10), previous: state(5) },
    { stop: 1, claimed: 0 },
  ],
  [
    "a player that started earlier stops",
    state(9),
    { mediaPlayback: own(10), previous: state(5) },
    { stop: 0, claimed: 1 },
  ],
  // Changing the settings on another device doesn't stop the music.
  [
    "later changes of the settings apply",
    state(11, { playing: false }),
    { mediaPlayback: own(10) },
    { stop: 0, prefs: 1 },
  ],
])("resolves a start and another player's state: %s", async (_case, remote, reply, expected) => {
  let arrive = (_answer: PlaybackAnswer) => {};
  answer = () => new Promise((resolve) => (arrive = resolve));
  const start = report("play");
  await settle();
  announce(remote);
  expect(session.prefs).not.toHaveBeenCalled();
  arrive({ success: "true", ...reply });
  await start;
  for (const [name, times] of Object.entries(expected)) {
    expect(session[name as "stop"], name).toHaveBeenCalledTimes(times);
  }
});

it("reports nothing more for a closed player until it plays again", async () => {
  await report("play");
  await report("stop");
  await report("pause");
  await beat();
  await second(50);
  await second(10);
  expect(sent()).toEqual([
    ["start", true, 10],
    ["stop", false, 0],
  ]);
  await report("play");
  await beat();
  expect(sent()).toHaveLength(4);
});

it("sends nothing for an account that was closed, and continues after a failure", async () => {
  answer = () => Promise.reject(new Error("No network"));
  expect(await report("play")).toBeNull();
  answer = () => ({ success: "true", mediaPlayback: own(10) });
  expect(await report("pause")).not.toBeNull();
  const waiting = report("pause");
  isOpen = false;
  expect(await waiting).toBeNull();
  expect(send).toHaveBeenCalledTimes(2);
});

it("loads the account's playback state for the player that reports", async () => {
  answer = () => ({ success: "true", mediaPlayback: state(20) });
  expect(await readRemotePlayback(session)).toEqual(state(20));
  answer = () => ({ success: "true", mediaPlayback: null });
  expect(await readRemotePlayback(session)).toBeNull();
  await expect(readRemotePlayback(session, AbortSignal.abort())).rejects.toThrow();
  await expect(readRemotePlayback({ ...session, view: guard })).rejects.toThrow();
  answer = () => ({ success: "true", mediaPlayback: {} as PlaybackState });
  await expect(readRemotePlayback(session)).rejects.toThrow();
});
