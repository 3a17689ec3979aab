import { describe, expect, it } from "vitest";
import type { WidgetLayout } from "../../types/index.ts";
import { computeStageLayout, type StageBarPosition } from "./stage-layout.ts";

const full = { width: 1920, height: 1080 };
const small = { width: 1280, height: 720 };
const wide: WidgetLayout = { shape: "audio", ratio: "16/9" };
const video: WidgetLayout = { shape: "video", ratio: "16/9" };

describe("stage layout", () => {
  it.each([
    ["the player in a large window", full, wide, null, "off", [384, 263, 1152, 692], null, [640, 971, 640]],
    [
      "the player below a visual",
      full,
      wide,
      null,
      "above",
      [384, 263, 1152, 692],
      [384, 16, 1152, 231],
      [640, 971, 640],
    ],
    [
      "a smaller player below a visual",
      small,
      wide,
      null,
      "above",
      [321, 192, 638, 403],
      [321, 16, 638, 160],
      [321, 611, 638],
    ],
    ["a video in the whole window", small, video, null, "above", [0, 0, 1280, 720], null, [320, 531, 640]],
    [
      "a player of a fixed height",
      small,
      { shape: "audio", height: 152 },
      null,
      "off",
      [256, 360, 768, 196],
      null,
      [320, 572, 640],
    ],
    [
      "the bar where the user has put it",
      small,
      video,
      { x: 0.5, y: 0.1 },
      "off",
      [0, 0, 1280, 720],
      null,
      [320, 26, 640],
    ],
    [
      "the bar inside the window if it was outside",
      small,
      video,
      { x: 2, y: -1 },
      "off",
      [0, 0, 1280, 720],
      null,
      [624, 16, 640],
    ],
    [
      "a visual in the whole window",
      full,
      wide,
      null,
      "full",
      [384, 263, 1152, 692],
      [0, 0, 1920, 1080],
      [640, 971, 640],
    ],
    [
      "no visual if there isn't enough room",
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
