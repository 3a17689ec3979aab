/*
 * Checks how a container covers, reveals and ends a player, using real frames and a real video in
 * the page. `show` builds a player in `place` and collects the reported states and heights in
 * shared arrays, which are emptied before each test. Frames load in real time, which `until` waits
 * for, while the page's timers only move when a test advances them. `say` then plays the part of
 * the frame's page by sending messages in its name.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installFocus } from "../../core/focus/index.ts";
import filmAddress from "../row/film.mp4?url";
import type { EmbedLoadState, EmbedProvider, ReadinessRules } from "../types/index.ts";
import { defineEmbedProvider } from "./define-embed-provider.ts";
import { createEmbedContainer, type EmbedContainerOptions } from "./embed-container.ts";
import { isPlayerInUse } from "./players-in-use.ts";

installFocus();

/**
 * Taken before the clock is mocked. With the mocked function, `until` would never continue.
 */
const realTimeout = setTimeout;
/** Frames load in real time, while the page's clock is mocked. */
async function until(isSo: () => unknown): Promise<void> {
  while (!isSo()) await new Promise((resolve) => realTimeout(resolve, 5));
}

const states: EmbedLoadState[] = [];
const heights: number[] = [];
const onRetry = vi.fn();
const readiness: ReadinessRules = {
  origin: location.origin,
  ready: ({ type }) => type === "ready",
  // Null means that the message contains no height.
  height: ({ height }) => (typeof height === "number" ? height : null),
};

let place: HTMLElement;

/** A provider whose frame contains a page of ours */
function frameProvider(rules?: ReadinessRules, html = "<p>A player</p>"): EmbedProvider {
  return defineEmbedProvider({
    name: "Lichtspiel",
    patterns: [],
    skeleton: () => ({ shape: "video", ratio: "16/9" }),
    ...(rules && { readiness: rules }),
    load: async () => ({
      build() {
        const element = document.createElement("iframe");
        // The page is part of the element, so it loads without a network.
        element.srcdoc = html;
        return { element };
      },
    }),
  });
}

async function show(provider: EmbedProvider, options: EmbedContainerOptions = {}, isValid = () => true) {
  const url = "https://films.example.org/harbour";
  const onWidgetState = (state: EmbedLoadState) => states.push(state);
  const onResize = (height: number) => heights.push(height);
  const container = createEmbedContainer(place, provider, "1", isValid, {
    url,
    onRetry,
    onWidgetState,
    onResize,
    ...options,
  });
  // Settles once the player has been built. Its page may still be loading, so tests that need it
  // wait for "loaded" or for the frame's event.
  await container.promise;
  return container;
}

const has = (selector: string) => place.querySelector(selector) !== null;
const say = (message: unknown) => {
  const source = place.querySelector("iframe")!.contentWindow;
  // Source and origin are those of a real message from the frame; `readiness` expects our own
  // origin.
  window.dispatchEvent(new MessageEvent("message", { data: message, origin: location.origin, source }));
};

beforeEach(() => {
  // Only these are mocked. Everything else, such as the loading of frames, goes on in real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  // The result must not depend on the network of the computer that runs the tests.
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(true);
  // Emptied in place, because the callbacks in `show` keep adding to the same arrays.
  states.length = heights.length = 0;
  onRetry.mockClear();
  place = document.createElement("div");
  document.body.append(place);
});

afterEach(() => {
  place.remove();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("covers a frame for at least half a second until it is ready, and denies it access to our page", async () => {
  await show(frameProvider(readiness));
  await until(() => states.includes("loaded"));
  const frame = place.querySelector("iframe")!;
  expect(frame.sandbox.contains("allow-scripts")).toBe(true);
  // Compares the whole text, so variants such as "allow-top-navigation-by-user-activation" are
  // excluded as well.
  expect(frame.sandbox.value).not.toContain("top-navigation");
  expect(has(".embed-skeleton")).toBe(true);

  // None of these may have an effect: broken JSON, a list, a text that is too long, and heights
  // just outside of 80 to 10,000.
  for (const message of ["{", "[]", "x".repeat(1_000_001), { height: 79 }, { height: 10_001 }]) say(message);
  say({ height: 80 });
  // Sent as JSON this time, while the height above was an object. Both forms are understood.
  say('{"type":"ready"}');
  expect([states.at(-1), heights, place.style.height]).toEqual(["ready", [80], "80px"]);
  // The mocked clock has stood still while the frame loaded, so the cover's 500 ms end exactly
  // with the next step of 1 ms.
  vi.advanceTimersByTime(499);
  expect([has(".embed-skeleton"), place.dataset["widgetCover"]]).toEqual([true, "loading"]);
  vi.advanceTimersByTime(1);
  expect([has(".embed-skeleton"), place.dataset["widgetCover"]]).toEqual([false, "open"]);
  // Goes well beyond the 22 seconds after which the other tests see a player given up. Being ready
  // has ended that wait.
  vi.advanceTimersByTime(30_000);
  expect([states.at(-1), has(".embed-load-actions")]).toEqual(["ready", false]);
});

it("offers to retry if a frame doesn't respond, and withdraws that if it responds after all", async () => {
  await show(frameProvider(readiness));
  await until(() => states.includes("loaded"));
  vi.advanceTimersByTime(22_000);
  expect(states.at(-1)).toBe("unverified");
  // The frame remains and is uncovered, since it may work although it hasn't said so. There is a
  // button, but no error text.
  expect([has(".embed-load-actions p"), has(".embed-skeleton"), has("iframe")]).toEqual([false, false, true]);
  // The click only calls `onRetry`, which does nothing here, so the same frame can still answer
  // below.
  place.querySelector<HTMLElement>(".embed-load-actions button")!.click();
  expect(onRetry).toHaveBeenCalledOnce();
  say({ type: "ready" });
  expect([states.at(-1), has(".embed-load-actions")]).toEqual(["ready", false]);
});

it("shows a frame without rules as soon as it has loaded", async () => {
  await show(frameProvider());
  await until(() => states.includes("loaded"));
  vi.advanceTimersByTime(500);
  expect(has(".embed-skeleton-pending")).toBe(true);
  // Together with the 500 ms above, this makes 22 seconds. Without rules, the state is
  // "unverified" as well, but nothing offers to retry.
  vi.advanceTimersByTime(21_500);
  expect([states.at(-1), has(".embed-skeleton"), has(".embed-load-actions")]).toEqual(["unverified", false, false]);
});

it("shows an error if no player has loaded, even without a network", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await show(frameProvider());
  const frame = place.querySelector("iframe")!;
  // The frame's own event is awaited, because the page does load here. The test shows that this
  // isn't taken for success while the browser is offline.
  let hasLoaded = false;
  frame.addEventListener("load", () => {
    hasLoaded = true;
  });
  await until(() => hasLoaded);
  vi.advanceTimersByTime(22_000);
  // Unlike "unverified", an error comes with a text, and with a link to the original address.
  expect([states.at(-1), has(".embed-load-actions p")]).toEqual(["error", true]);
  expect(place.querySelector<HTMLAnchorElement>(".embed-load-actions a")!.href).toBe(
    "https://films.example.org/harbour",
  );
});

it("ends when its container is removed, and discards players that are built too late", async () => {
  const report = vi.spyOn(console, "error").mockReturnValue();
  // Replaced as soon as `build` is called, so the test decides when the player is finished.
  let finish = (_element: HTMLVideoElement) => {};
  const provider: EmbedProvider = {
    ...frameProvider(),
    // `destroy` is declared further down, but only read when `finish` is called.
    build: () => new Promise((resolve) => (finish = (element) => resolve({ element, destroy }))),
  };
  const destroy = vi.fn();
  // `show` can't be used, as it would wait for a player that is only finished after the removal.
  const { promise } = createEmbedContainer(place, provider, "1", () => true);
  place.remove();
  finish(document.createElement("video"));
  await promise;
  // The late player is destroyed once, never enters the page, and isn't treated as an error.
  expect([destroy.mock.calls.length, place.childElementCount, report.mock.calls]).toEqual([1, 0, []]);
});

it("stops a video that is removed from the page, and counts it as in use until then", async () => {
  const video = document.createElement("video");
  // Browsers may refuse to start a video with sound without a click. Repeating it keeps it from
  // ending by itself before it is removed.
  Object.assign(video, { loop: true, muted: true, src: filmAddress });
  const provider: EmbedProvider = { ...frameProvider(), build: async () => ({ element: video }) };
  const pause = vi.spyOn(video, "pause");
  await show(provider);
  // A player that is merely shown doesn't count. It is in use once it plays.
  expect(isPlayerInUse()).toBe(false);
  await video.play();
  await until(isPlayerInUse);
  place.remove();
  // The removal is noticed with a delay, so the pause has to be awaited.
  await until(() => pause.mock.calls.length);
  expect(isPlayerInUse()).toBe(false);
  expect(video.hasAttribute("src")).toBe(false);
});
