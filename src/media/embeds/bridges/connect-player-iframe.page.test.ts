import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { PlayerController } from "../../types/index.ts";
import { connectPlayerIframe } from "./connect-player-iframe.ts";

type Service = "youtube" | "soundcloud";

/** A frame whose messages the test sends */
class Player {
  readonly frame = document.body.appendChild(document.createElement("iframe"));
  readonly post = vi.spyOn(this.frame.contentWindow!, "postMessage").mockImplementation(() => {});
  /** What the bridge has reported, in order */
  readonly reports: unknown[] = [];
  wanted = true;
  controller: PlayerController | null = null;
  readonly detach: () => void;
  readonly #service: Service;

  constructor(service: Service, autoplay = false) {
    this.#service = service;
    this.setLoaded(true);
    const report = (name: string) => () => void this.reports.push(name);
    this.frame.addEventListener("error", report("error"));
    this.detach = connectPlayerIframe(this.frame, service, {
      autoplay,
      isCurrent: () => this.wanted,
      onController: (controller) => {
        this.controller = controller;
        this.reports.push(controller ? "controller" : "no controller");
      },
      onEnded: report("ended"),
      onReady: report("ready"),
      onState: (state) => void this.reports.push(state),
      onVideoData: (data) => void this.reports.push(data),
    });
  }

  /** The test can't read the page of a loaded service. */
  setLoaded(isLoaded: boolean): void {
    Object.defineProperty(this.frame, "contentDocument", { configurable: true, value: isLoaded ? null : document });
  }

  /** What the bridge has sent since the last call */
  said(): Record<string, unknown>[] {
    const messages = this.post.mock.calls.map(([text]) => JSON.parse(text as unknown as string));
    this.post.mockClear();
    return messages;
  }

  says(message: object, { id = this.id, origin = embedOrigin(this.#service), source = this.frame.contentWindow } = {}) {
    const data = JSON.stringify({ ...message, ...(id && { id }) });
    window.dispatchEvent(new MessageEvent("message", { data, origin, source }));
  }

  get id(): string | undefined {
    return this.#id;
  }
  #id: string | undefined;

  /** Remembers the id with which the bridge has greeted the player. */
  listen(): void {
    this.#id = this.said()[0]!["id"] as string;
  }

  heard(): unknown[] {
    return this.reports.splice(0);
  }
}

function video(): Player {
  const player = new Player("youtube");
  player.listen();
  return player;
}

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

it("greets a video's player until it answers, but gives up eventually", () => {
  const player = video();
  expect(player.id).toMatch(/^dovenix-player-\d+$/);
  vi.advanceTimersByTime(500);
  expect(player.said()).toEqual(Array(2).fill({ event: "listening", id: player.id, channel: "widget" }));
  player.setLoaded(false);
  vi.advanceTimersByTime(500);
  expect(player.said()).toEqual([]);
  player.setLoaded(true);
  player.says({ event: "readyToListen" });
  expect([player.said().length, player.heard()]).toEqual([1, []]);
  player.says({ event: "onReady" });
  expect(player.heard()).toEqual(["controller", "ready"]);
  expect(player.said().map(({ args, func }) => [func, args])).toEqual([
    ["addEventListener", ["onStateChange"]],
    ["addEventListener", ["onError"]],
  ]);
  vi.advanceTimersByTime(60_000);
  expect(player.said()).toEqual([]);

  const silent = video();
  vi.advanceTimersByTime(60_000);
  expect(silent.said()).toHaveLength(79);
});

it("takes control again after the page in the frame has loaded, whatever the player answers", () => {
  const player = video();
  player.says({ event: "initialDelivery", info: {} });
  player.frame.dispatchEvent(new Event("load"));
  expect(player.heard()).toEqual(["controller", "ready", "no controller"]);
  expect(player.said().at(-1)).toMatchObject({ event: "listening" });
  player.says({ event: "infoDelivery", info: { currentTime: 4, playerState: 1 } });
  expect(player.heard()).toEqual(["controller", "ready", { playing: true }]);
  expect(player.controller?.position).toBe(4);
});

it("listens only to its own player, and only while it is needed", () => {
  const player = video();
  const other = video();
  const ready = { event: "onReady" };
  player.says(ready, { id: other.id });
  player.says(ready, { origin: "https://www.youtube-nocookie.com.example" });
  player.says(ready, { source: window });
  window.dispatchEvent(new MessageEvent("message", { data: "{", origin: embedOrigin("youtube") }));
  player.wanted = false;
  player.says(ready);
  expect(player.heard()).toEqual([]);
  player.wanted = true;
  player.says(ready);
  expect(player.heard()).toEqual(["controller", "ready"]);
  player.said();
  player.detach();
  player.says({ event: "onStateChange", info: 1 });
  void player.controller?.play();
  expect([player.heard(), player.said()]).toEqual([[], []]);
});

it("reports the state of a video, and its end once per run", () => {
  const player = video();
  player.says({ event: "onReady" });
  player.heard();
  const play = (info: number) => player.says({ event: "onStateChange", info });
  for (const state of [1, 2, 1, 0, 0]) play(state);
  const [playing, paused] = [{ playing: true }, { playing: false }];
  expect(player.heard()).toEqual([playing, paused, playing, paused, paused, "ended", paused]);
  player.says({ event: "infoDelivery", info: { videoData: { video_id: "x" } } });
  expect(player.heard()).toEqual([{ video_id: "x" }]);

  player.said();
  const { controller } = player;
  void controller?.pause();
  void controller?.seek?.(7.25);
  void controller?.restart?.();
  expect(player.said().map(({ args, func }) => [func, args])).toEqual([
    ["pauseVideo", []],
    ["seekTo", [7.25, true]],
    ["seekTo", [0, true]],
  ]);
  expect(controller?.position).toBe(7.25);
});

it("skips a video that can't be played here, and waits for a click if that helps", () => {
  const player = video();
  player.says({ event: "onReady" });
  player.heard();
  player.says({ event: "onError", info: 5 });
  expect(player.heard()).toEqual([{ blocked: true }]);
  player.says({ event: "onError", info: 150 });
  player.says({ event: "onReady" });
  player.frame.dispatchEvent(new Event("load"));
  player.says({ event: "initialDelivery", info: { playerState: 1 } });
  expect(player.heard()).toEqual(["error"]);
});

it("regards a sound as playing once it advances, and a list as ended after its last sound", () => {
  const player = new Player("soundcloud", true);
  expect(player.said()).toEqual([]);
  player.says({ method: "ready" });
  expect(player.heard()).toEqual(["controller", "ready"]);
  const subscribed = ["play", "pause", "playProgress", "finish", "error"];
  expect(player.said()).toEqual([
    ...subscribed.map((value) => ({ method: "addEventListener", value })),
    { method: "getSounds", value: null },
    { method: "getCurrentSound", value: null },
  ]);
  player.says({ method: "play", value: { currentPosition: 0 } });
  expect(player.heard()).toEqual([]);
  player.says({ method: "playProgress", value: { currentPosition: 250 } });
  expect(player.heard()).toEqual([{ playing: true }]);
  expect(player.said().map(({ method }) => method)).toEqual([
    ...["getCurrentSoundIndex", "getCurrentSound", "getCurrentSoundIndex", "getCurrentSound"],
  ]);

  const finishWith = (index: number) => {
    player.says({ method: "getCurrentSoundIndex", value: index });
    player.says({ method: "finish" });
    return player.heard();
  };
  expect(finishWith(0)).toEqual([]);
  player.says({ method: "getSounds", value: [1, 2, 3] });
  expect(finishWith(1)).toEqual([]);
  expect(finishWith(2)).toEqual([{ playing: false }, "ended"]);

  player.said();
  void player.controller?.seek?.(1.2345);
  expect([player.said(), player.controller?.position]).toEqual([[{ method: "seekTo", value: 1235 }], 1.2345]);
});

it("reports the failure of a sound once, until it plays again", () => {
  const player = new Player("soundcloud");
  const fail = () => player.says({ method: "error" });
  for (const step of [fail, fail, () => player.says({ method: "play" }), fail]) step();
  expect(player.heard()).toEqual(["error", { playing: true }, "error"]);
});

it("returns the author of a sound, with links only to the service itself", () => {
  const player = new Player("soundcloud");
  const user = { username: " Ann\n B ", permalink_url: "https://soundcloud.com/ann" };
  const sound = { title: "Harbour", permalink_url: "https://soundcloud.com/ann/harbour", user };
  const attribution = { title: "Harbour", creator: "Ann B", url: sound.permalink_url, creatorUrl: user.permalink_url };
  for (const [value, expected] of [
    [sound, attribution],
    [
      { ...sound, user: { ...user, permalink_url: "javascript:alert(1)" } },
      { ...attribution, creatorUrl: null },
    ],
    [{ ...sound, permalink_url: "https://soundcloud.com.example/ann" }, null],
    [{ ...sound, permalink_url: "https://soundcloud.com@example.org/" }, null],
    [{ ...sound, title: 7 }, null],
    [null, null],
  ] as const) {
    player.says({ method: "getCurrentSound", value });
    expect(player.heard()).toEqual([{ attribution: expected }]);
  }
});
