import { beforeEach, expect, it, vi } from "vitest";
import type { PanelStripFrame } from "./panel-strip-motion.ts";
import { SnapDetentTicker } from "./snap-detent-ticker.ts";

const onTick = vi.fn();
let ticker: SnapDetentTicker;

beforeEach(() => {
  onTick.mockClear();
  ticker = new SnapDetentTicker(onTick);
});

/**
 * Returns a frame with panels that are as wide as the viewport, 300 px, so that one is centered at every multiple of
 * 300.
 */
function frameAt(left: number, count = 5, more: Partial<PanelStripFrame> = {}): PanelStripFrame {
  const appearance = { visible: true, opacity: 1, translateY: 0, scale: 1, barOpacity: 1 };
  const panels = Array.from({ length: count }, (_, index) => ({
    id: String(index),
    width: 300,
    fraction: 1,
    appearance,
    before: 0,
    left: 300 * index,
  }));
  const still = { following: false, active: false, revealing: false, panning: false, automatic: false, time: 0 };
  const sizes = { contentWidth: 300 * count, extent: 300 * count, leading: 0, gapStart: 0, gapEnd: 0 };
  return { ...sizes, ...still, viewportWidth: 300, maximum: 300 * (count - 1), panels, scale: 1, left, ...more };
}

function ticksOf(...frames: PanelStripFrame[]): number {
  onTick.mockClear();
  for (const frame of frames) ticker.update(frame, true);
  return onTick.mock.calls.length;
}

it("ticks once for each panel that the row passes, in both directions", () => {
  expect(ticksOf(frameAt(0), frameAt(140), frameAt(150), frameAt(160), frameAt(600))).toBe(2);
  expect(ticksOf(frameAt(0))).toBe(2);
  expect(ticksOf(frameAt(1200))).toBe(4);
});

it("doesn't tick when the panels themselves move, while zoomed, or for the first frame", () => {
  expect(ticksOf(frameAt(0), frameAt(600, 5, { viewportWidth: 310 }))).toBe(0);
  expect(ticksOf(frameAt(0, 5, { scale: 0.5 }), frameAt(600))).toBe(0);
  ticker.update(frameAt(600), false);
  expect(ticksOf(frameAt(0))).toBe(0);
});

it("ticks for a new panel if it is the nearest one after the row has come to rest", () => {
  expect(ticksOf(frameAt(0, 1), frameAt(0, 2))).toBe(0);
  expect(ticksOf(frameAt(300, 3, { active: true }))).toBe(1);
  ticker.reset();
  expect(ticksOf(frameAt(0, 1), frameAt(300, 2))).toBe(1);
});
