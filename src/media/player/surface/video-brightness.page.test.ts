import { beforeEach, expect, it, vi } from "vitest";
import {
  applyVideoBrightness,
  clampVideoBrightness,
  readVideoBrightness,
  removeVideoBrightnessFilter,
  saveVideoBrightness,
  videoBrightnessSurface,
} from "./video-brightness.ts";

const place = { video: true, staged: false, compact: false, widgetVisible: false, pinned: false, floating: false };

beforeEach(() => localStorage.clear());

it("stores a separate brightness for each place where videos are shown", () => {
  const seen = [
    { ...place, staged: true, compact: true },
    { ...place, compact: true, widgetVisible: true },
    { ...place, compact: true, pinned: true, floating: true },
    { ...place, pinned: true, floating: true },
    { ...place, pinned: true },
    { ...place, staged: true, video: false },
  ];
  expect(seen.map(videoBrightnessSurface)).toEqual(["stage", "window", null, "pip", null, null]);
});

it("stores only values that change the video", () => {
  saveVideoBrightness(localStorage, "pip", 250);
  saveVideoBrightness(localStorage, "stage", -35.4);
  expect([readVideoBrightness(localStorage, "pip"), readVideoBrightness(localStorage, "stage")]).toEqual([100, -35]);
  saveVideoBrightness(localStorage, "pip", 0);
  saveVideoBrightness(localStorage, "stage", 0);
  expect(localStorage).toHaveLength(0);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  localStorage.setItem("dovenix_media_brightness", "[5]");
  expect([readVideoBrightness(localStorage, "pip"), clampVideoBrightness("x")]).toEqual([0, 0]);
});

it("darkens evenly, brightens the dark parts, and ends with its player", () => {
  const host = document.createElement("div");
  const filter = () => host.style.getPropertyValue("--media-brightness");
  applyVideoBrightness(host, -100);
  expect(filter()).toBe("brightness(0.001)");
  applyVideoBrightness(host, 100);
  const curve = document.querySelector(".media-brightness-curves feFuncG")!;
  expect([filter(), curve.getAttribute("exponent"), curve.getAttribute("amplitude")]).toEqual([
    `url("#${curve.closest("filter")!.id}") saturate(1.3)`,
    "0.2000",
    "1.5000",
  ]);
  applyVideoBrightness(host, 0);
  expect([filter(), host.className]).toEqual(["", ""]);
  removeVideoBrightnessFilter(host);
  expect(document.querySelector("feFuncG")).toBeNull();
});
