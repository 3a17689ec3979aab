import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { MediaStage, settleStage } from "./media-stage.ts";

const options = { onExit: vi.fn(), onVisual: vi.fn(), onPrepare: vi.fn(), onChange: vi.fn(), storage: localStorage };
let stage: MediaStage;

const { body } = document;
const classes = () => [...body.classList].filter((name) => name.startsWith("media-")).join(" ");
const bar = () =>
  ["x", "y", "w"].map((name) => Number.parseFloat(body.style.getPropertyValue(`--media-stage-controls-${name}`)));
const press = (key: string) => {
  const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
  body.dispatchEvent(event);
  return event.defaultPrevented;
};
const at = (clientX: number, clientY: number) => ({ clientX, clientY });

function open(shape: "audio" | "video" = "audio"): void {
  stage?.destroy();
  stage = new MediaStage({ ...options, layout: { shape, ratio: "16/9" } });
  stage.set(true);
}

beforeEach(async () => {
  await page.viewport(1280, 720);
  localStorage.clear();
  vi.clearAllMocks();
  vi.useFakeTimers();
  body.className = "motionPreferenceOn";
  body.innerHTML = "";
  open();
});
afterEach(() => {
  stage.destroy();
  vi.useRealTimers();
});

it("restores everything when it ends", () => {
  stage.toggleVisual();
  expect(body.childElementCount).toBe(2);
  stage.set(false);
  expect([body.childElementCount, classes(), body.getAttribute("style")]).toEqual([0, "", ""]);
  expect(options.onVisual).toHaveBeenLastCalledWith(null, false);
});

it("hides the bar after three seconds without movement, unless something keeps it open", () => {
  const isAwake = () => body.classList.contains("media-stage-awake");
  vi.advanceTimersByTime(2000);
  body.dispatchEvent(new PointerEvent("pointermove", { bubbles: true }));
  vi.advanceTimersByTime(2000);
  expect(isAwake()).toBe(true);
  body.insertAdjacentHTML("beforeend", '<div class="media-controls"><button aria-expanded="true"></button></div>');
  vi.advanceTimersByTime(60_000);
  expect(isAwake()).toBe(true);
  document.querySelector("button")!.ariaExpanded = "false";
  vi.advanceTimersByTime(3000);
  expect(isAwake()).toBe(false);
  press("a");
  expect(isAwake()).toBe(true);
});

it("goes back step by step with Escape", () => {
  stage.toggleVisual();
  stage.toggleVisualFull();
  expect([stage.visual, press("Escape"), stage.visual, options.onExit.mock.calls.length]).toEqual([
    ...["full", true, "above", 0],
  ]);
  body.insertAdjacentHTML("beforeend", '<div class="promptWindowBackDrop"></div>');
  expect([press("Escape"), options.onExit.mock.calls.length]).toEqual([false, 0]);
  document.querySelector(".promptWindowBackDrop")!.remove();
  expect([press("Escape"), options.onExit.mock.calls.length]).toEqual([true, 1]);
});

it("keeps the position of the bar and the chosen visualizer", () => {
  const own = bar();
  stage.drag("start", at(500, 500));
  stage.drag("end", at(500, 500));
  expect(localStorage).toHaveLength(0);
  stage.drag("start", at(500, 500));
  stage.drag("move", at(450, 300));
  stage.drag("end", at(450, 300));
  const moved = [own[0]! - 50, own[1]! - 200, own[2]];
  expect(bar()).toEqual(moved);
  stage.toggleVisual();
  open();
  // With a visualizer, the bar is two pixels narrower, with the same center.
  expect([stage.visual, bar()[0]]).toEqual(["above", moved[0]! + 1]);
  stage.toggleVisual();
  stage.reset();
  expect([bar(), stage.visual]).toEqual([own, "off"]);
});

it("shows no visualizer beside a video", () => {
  open("video");
  stage.toggleVisual();
  stage.toggleVisualFull();
  expect([stage.visualAvailable, stage.visual, classes()]).toEqual([
    false,
    "off",
    "media-desktop-stage media-stage-fill media-stage-awake media-stage-moving",
  ]);
});

it("counts as settled once everything is drawn, or after two seconds", () => {
  const isSettling = () => body.classList.contains("media-stage-settling");
  settleStage();
  vi.advanceTimersByTime(250);
  expect(isSettling()).toBe(false);
  body.insertAdjacentHTML(
    "beforeend",
    "<canvas data-shared-widget width=1 style='width:300px; height:200px'></canvas>",
  );
  settleStage();
  vi.advanceTimersByTime(1900);
  expect(isSettling()).toBe(true);
  vi.advanceTimersByTime(150);
  expect(isSettling()).toBe(false);
});
