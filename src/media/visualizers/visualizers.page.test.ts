/*
 * Tests the visualizers and their button in a real page, mostly with a sound that the tests make
 * up. `say` passes a frame directly to the subscribers in `listeners`, so the size of this set
 * shows whether a visualizer is listening. `start` creates a presenter with loaders that resolve
 * without fetching code, and a test can replace some of them to simulate failures. The presenter,
 * the bar and the stored choices are shared variables, which the hooks reset around each test. The
 * last test uses the real analysis engine with music instead.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../core/styles/base.css";
import { makeElement } from "../../core/ui/index.ts";
import type { AudioFrame, VisualizerHandle, VisualizerPresenter } from "../types/index.ts";
import { createAudioAnalysis } from "./audio-analysis.ts";
import { createEmberOrbs } from "./ember-orbs.ts";
import { openMusic } from "./music-fixture.ts";
import { createNodeExplosions } from "./node-explosions.ts";
import { createSpectrumBars, layOutBars } from "./spectrum-bars.ts";
import { createSpectrumLine } from "./spectrum-line.ts";
import { createVisualizerPresenter, type VisualizerLoaders } from "./visualizer-presenter.ts";

const labels = { off: "Off", bars: "Bars", line: "Line", life: "Life", orbs: "Orbs" };
const stored = new Map<string, string>();
/**
 * Outlives a presenter, so a second one in the same test finds the choice of the first.
 */
const storage = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
};
/** An analysis that returns the sound set by the test */
const listeners = new Set<(frame: AudioFrame) => void>();
/**
 * Each subscriber is removed by the function it gets back. A visualizer that forgets to call it is
 * noticed in `afterEach`.
 */
const analysis = {
  subscribe(hear: (frame: AudioFrame) => void) {
    listeners.add(hear);
    return () => void listeners.delete(hear);
  },
};
/**
 * The listeners run synchronously, so a test can check the canvas right after the call. The
 * lengths are those of real measurements: 8 bands and 96 steps.
 */
const say = (level: number, beat = 0) => {
  const frame = { bands: new Float32Array(8).fill(level), spectrum: new Float32Array(96).fill(level), beat };
  for (const hear of listeners) hear({ ...frame, time: performance.now() });
};
const loaders: VisualizerLoaders = {
  barsDetail: async () => createSpectrumBars,
  line: async () => createSpectrumLine,
  life: async () => createNodeExplosions,
  orbs: async () => createEmberOrbs,
};
const report = vi.fn();
let bar: HTMLElement;
let presenter: VisualizerPresenter;

/**
 * The presenter is told at once that it is visible and playing, as it stays hidden and silent
 * otherwise.
 */
const start = (changes: Partial<VisualizerLoaders> = {}) => {
  presenter = createVisualizerPresenter(
    bar,
    { labels, storage },
    { analysis, loaders: { ...loaders, ...changes }, report },
  )!;
  presenter.update(true, true, "a");
};
const canvas = () => presenter.element.querySelector("canvas");
const isLoading = () => presenter.element.classList.contains("loading");
/** The number of pixels that a visualizer has drawn */
const inkOf = (drawn: HTMLCanvasElement) => {
  const { data } = drawn.getContext("2d")!.getImageData(0, 0, drawn.width, drawn.height);
  // Each pixel has four values, and the one at index 3 is its opacity.
  return data.filter((value, index) => index % 4 === 3 && value > 0).length;
};

beforeEach(() => {
  bar = makeElement("div", "media-controls");
  document.body.replaceChildren(bar);
  stored.clear();
});
afterEach(() => {
  presenter?.destroy();
  // Runs after every test, so each visualizer must have given up its subscription when it was
  // destroyed.
  expect(listeners.size).toBe(0);
  vi.clearAllMocks();
});

it("switches between visualizers, remembers the choice, and only listens while something plays and the page is visible", async () => {
  start();
  const seen: unknown[] = [];
  // The state is noted before each click, so the first entry is the default. The fifth click leads
  // from "off" back to the bars.
  for (let press = 0; press < 5; press++) {
    await expect.poll(isLoading).toBe(false);
    seen.push([presenter.mode, presenter.element.ariaLabel, listeners.size]);
    presenter.element.click();
  }
  expect(seen).toEqual([
    ["bars", "Bars", 1],
    ["line", "Line", 1],
    ["life", "Life", 1],
    ["orbs", "Orbs", 1],
    ["off", "Off", 0],
  ]);
  // One more click selects the line, which the next presenter must read from the storage.
  presenter.element.click();
  presenter.destroy();
  start();
  await expect.poll(isLoading).toBe(false);
  expect([presenter.mode, listeners.size]).toEqual(["line", 1]);
  // Either condition alone must end the subscription: first nothing plays, then the button is
  // hidden.
  presenter.update(true, false, "a");
  expect(listeners.size).toBe(0);
  presenter.update(false, true, "a");
  expect([presenter.element.hidden, listeners.size]).toEqual([true, 0]);
});

it("shows the bars while a visualizer can't be loaded, and tries again at the next click", async () => {
  start();
  // Three clicks lead from the bars past the line and life to the orbs. This stores "orbs" for the
  // presenter that follows.
  for (let press = 0; press < 3; press++) presenter.element.click();
  presenter.destroy();
  // Fails once and works from then on.
  const orbs = vi.fn().mockRejectedValueOnce(new Error("offline")).mockResolvedValue(createEmberOrbs);
  start({ orbs });
  expect([presenter.mode, isLoading()]).toEqual(["orbs", true]);
  await expect.poll(() => presenter.mode).toBe("bars");
  // There is one report, the stored choice is still "orbs", and the bars are listening in its
  // place.
  expect([report.mock.calls.length, [...stored.values()], listeners.size]).toEqual([1, ["orbs"], 1]);
  // The mode is back at the bars, so it takes three clicks again to reach the orbs. The loader has
  // then been called twice: the failure and the new attempt.
  for (let press = 0; press < 3; press++) presenter.element.click();
  await expect.poll(isLoading).toBe(false);
  expect([presenter.mode, orbs.mock.calls.length, canvas()?.className]).toEqual([
    ...["orbs", 2],
    "media-visual media-ember-orbs",
  ]);
});

it("fills a box of the stage at high resolution, and returns to its place among the buttons", async () => {
  start();
  const next = makeElement("button");
  bar.append(next);
  const box = makeElement("div");
  // The height limits the zoom: 240 / 24 = 10, while 941 / 47 would allow about 20.
  box.style.cssText = "width: 941px; height: 240px";
  document.body.append(box);
  presenter.prepare();
  presenter.present(box, { animate: true });
  await expect.poll(canvas).not.toBeNull();
  const size = () => {
    const { height, width } = canvas()!.getBoundingClientRect();
    return [Math.round(width), Math.round(height)];
  };
  // The measured size includes the transform of the animation, so the full size is only reached
  // towards the end of the move.
  await expect.poll(size).toEqual([941, 240]);
  expect(presenter.element.style.zoom).toBe("10");
  expect(listeners.size).toBe(1);
  // Without an animation, the finer spectrum is removed immediately. The button must be in front
  // of `next` again, not at the end of the bar.
  presenter.present(null);
  expect([canvas(), next.previousElementSibling, presenter.element.style.zoom]).toEqual([null, presenter.element, ""]);
});

it("draws each visualizer while there is sound, leaves it at rest afterwards, and clears it when hidden", async () => {
  const made: VisualizerHandle[] = [createSpectrumBars, createSpectrumLine, createNodeExplosions, createEmberOrbs].map(
    (create) => create(bar, analysis),
  );
  const frames = vi.spyOn(window, "requestAnimationFrame");
  // Random points may lie on top of each other.
  let chance = 0;
  // Gives 0.618, 0.236, 0.854 and so on, which spreads the points evenly and makes the result
  // repeatable.
  const random = vi.spyOn(Math, "random").mockImplementation(() => (chance = (chance + 0.618) % 1));
  for (const visual of made) {
    const drawn = visual.element as HTMLCanvasElement;
    visual.update(true, true);
    say(0);
    // Measured before the loud frames, because sparks and other traces of them would remain for a
    // while.
    const quiet = inkOf(drawn);
    say(0.9, 1);
    say(0.9, 0.9);
    const loud = inkOf(drawn);
    visual.update(true, false);
    expect(listeners.size).toBe(0);
    // Gives the visualizer time to fade. The calls are counted only after that, so a single
    // animation frame requested in the following 100 ms fails the test.
    await new Promise((resolve) => setTimeout(resolve, 800));
    frames.mockClear();
    const rest = inkOf(drawn);
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect([drawn.className, loud > quiet, rest > 0, rest < loud, frames.mock.calls.length]).toEqual([
      ...[drawn.className, true, true, true, 0],
    ]);
    // At rest something is still drawn, but a hidden visualizer must leave an empty canvas.
    visual.update(false, false);
    expect(inkOf(drawn)).toBe(0);
    visual.destroy();
  }
  random.mockRestore();
  frames.mockRestore();
});

it("shows as many bars as fit, from edge to edge", () => {
  // With bars of 4 px and gaps of 15 / 7 px, (47 - 4) / 6.143 = 7 steps, so there are 8 bars.
  expect(layOutBars(47, 1).count).toBe(8);
  // At zoom 10, a bar of 10 screen pixels is 1 wide and its gap 0.6. This gives 75.8 / 1.6 = 47.4,
  // rounded to 47 steps, so 48 bars.
  const { bar: wide, count, step } = layOutBars(76.8, 10);
  expect([wide, count]).toEqual([1, 48]);
  expect((count - 1) * step + wide).toBeCloseTo(76.8);
});

it("captures the page only while there are subscribers, and ends soon afterwards", async () => {
  // A browser doesn't allow sound before the user has interacted with the page.
  await userEvent.click(document.body);
  // The spy counts the captures and gives access to the stream that the engine received.
  const open = vi.fn(openMusic);
  const engine = createAudioAnalysis(open);
  const loudest: number[] = [];
  const listen = () => engine.subscribe(({ bands }) => loudest.push(Math.max(...bands)), 30);
  const end = listen();
  // Without any measurements the maximum is -Infinity, so this simply continues to wait.
  await expect.poll(() => Math.max(...loudest), { timeout: 5000 }).toBeGreaterThan(0.5);
  end();
  // Another visualizer replaces it.
  const endNext = listen();
  // The second subscriber came right after the first had left, so the same track must still be
  // running.
  const [track] = (await open.mock.results[0]!.value).getTracks();
  expect(track.readyState).toBe("live");
  endNext();
  await expect.poll(() => track.readyState, { timeout: 3000 }).toBe("ended");
  // Counted after the track has ended: both subscribers shared one capture.
  expect(open).toHaveBeenCalledTimes(1);
  const endLast = listen();
  // An ended capture can't be continued, so a later subscriber needs a new one.
  await expect.poll(() => open.mock.calls.length).toBe(2);
  endLast();
});
