import { describe, expect, it } from "vitest";
import type { WidgetLayout } from "../../types/index.ts";
import { computeStageLayout, type StageBarPosition } from "./stage-layout.ts";

const full = { width: 1920, height: 1080 };
const small = { width: 1280, height: 720 };
const wide: WidgetLayout = { shape: "audio", ratio: "16/9" };
const video: WidgetLayout = { shape: "video", ratio: "16/9" };

describe("the stage", () => {
  it.each([
    ["a large window", full, wide, null, "off", [384, 263, 1152, 692], null, [640, 971, 640]],
    ["with a visual above", full, wide, null, "above", [384, 263, 1152, 692], [384, 16, 1152, 231], [640, 971, 640]],
    [
      "shrinks the player for it",
      small,
      wide,
      null,
      "above",
      [321, 192, 638, 403],
      [321, 16, 638, 160],
      [321, 611, 638],
    ],
    ["a video is the window", small, video, null, "above", [0, 0, 1280, 720], null, [320, 531, 640]],
    [
      "of a fixed height",
      small,
      { shape: "audio", height: 152 },
      null,
      "off",
      [256, 360, 768, 196],
      null,
      [320, 572, 640],
    ],
    ["the bar where it was put", small, video, { x: 0.5, y: 0.1 }, "off", [0, 0, 1280, 720], null, [320, 26, 640]],
    ["a bar that was put outside", small, video, { x: 2, y: -1 }, "off", [0, 0, 1280, 720], null, [624, 16, 640]],
    ["a visual everywhere", full, wide, null, "full", [384, 263, 1152, 692], [0, 0, 1920, 1080], [640, 971, 640]],
    [
      "no room for a visual",
      { width: 900, height: 420 },
      { shape: "audio", height: 152 },
      null,
      "above",
      [180, 99, 540, 196],
      null,
      [180, 311, 540],
    ],
  ] as const)("places %s", (_name, window, layout, position, mode, surface, visual, bar) => {
    const found = computeStageLayout(window, layout, position as StageBarPosition | null, mode);
    const numbers = (box: object | null) => box && Object.values(box);
    expect([numbers(found.surface), numbers(found.visual), numbers(found.bar)]).toEqual([surface, visual, bar]);
  });
});
