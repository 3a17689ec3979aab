import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { mediaSlideController } from "./slide-controller.ts";

const slides = mediaSlideController();
const { body } = document;
const log: string[] = [];
const hide = () =>
  slides.hide(
    () => log.push("done"),
    () => log.push("before"),
  );

beforeEach(() => {
  vi.useFakeTimers();
  log.length = 0;
  body.className = "motionPreferenceOn";
});
afterEach(() => {
  slides.cancel();
  vi.useRealTimers();
});

it("reports when the player is hidden, and again when that has been rendered", () => {
  hide();
  body.dispatchEvent(new AnimationEvent("animationend", { animationName: "appear" }));
  expect([log, slides.hiding, body.className]).toEqual([[], true, "motionPreferenceOn media-widget-slide-out"]);
  body.dispatchEvent(new AnimationEvent("animationend", { animationName: "media-widget-slide-out" }));
  expect([[...log], slides.hiding]).toEqual([["before"], true]);
  vi.advanceTimersByTime(100);
  expect([log, slides.hiding, body.className]).toEqual([["before", "done"], false, "motionPreferenceOn"]);
});

it("finishes without an animation event, and cancels the first of two animations", () => {
  hide();
  slides.show();
  vi.advanceTimersByTime(1000);
  expect(log).toEqual([]);
  hide();
  vi.advanceTimersByTime(340 + 100);
  expect(log).toEqual(["before", "done"]);
});

it("keeps the player hidden until the window has its new shape", () => {
  slides.hold();
  expect([slides.held, slides.hiding]).toEqual([true, false]);
  window.dispatchEvent(new Event("dovenix-media-transition-end"));
  expect([slides.held, body.className]).toEqual([false, "motionPreferenceOn media-widget-slide-in"]);
});

it("finishes immediately if motion is reduced", () => {
  body.className = "reducedMotion";
  slides.hold();
  hide();
  expect([slides.held, log, body.className]).toEqual([false, ["before", "done"], "reducedMotion"]);
});
