/** The bars of the player, drawn large: as many as there is room for, from the middle line up and down. */
import type { AudioAnalysisEngine, FillSize, VisualizerHandle } from "../types/index.ts";
import { createCanvasVisual, type Scene, SHADES } from "./canvas-visual.ts";
import { readLevel } from "./read-level.ts";
import { zoomDetail } from "./zoom-detail.ts";

/** In the bar of the player: eight of them fill its 47 points */
const SMALL = { bar: 4, gap: 15 / 7 };
/** On the stage, in points of the screen */
const LARGE = { bar: 10, gap: 6 };

/** Where bars stand at a size and zoom: the first and the last one touch the edges. */
export function layBars(width: number, zoom: number): { bar: number; count: number; step: number } {
  const { detail } = zoomDetail(zoom);
  const between = (part: keyof typeof SMALL) => SMALL[part] * (1 - detail) + (LARGE[part] / zoom) * detail;
  const bar = between("bar");
  const count = Math.max(2, Math.round((width - bar) / (bar + between("gap"))) + 1);
  return { bar, count, step: (width - bar) / (count - 1) };
}

const scene: Scene = {
  draw(pen, { height, shades, width, zoom }, { spectrum }) {
    const { bar, count, step } = layBars(width, zoom);
    pen.lineWidth = bar;
    pen.lineCap = "round";
    // One line each: Chromium draws them several times as fast as one path of them all.
    for (let index = 0; index < count; index++) {
      const level = readLevel(spectrum, index / count, (index + 1) / count);
      // A line without any length would be no dot.
      const half = Math.max(0.01, ((height - bar) * level) / 2);
      const x = index * step + bar / 2;
      // Quiet ones aren't dark: they stand out from the ground, too.
      pen.strokeStyle = shades[Math.round((SHADES - 1) * (0.55 + 0.45 * level))]!;
      pen.beginPath();
      pen.moveTo(x, height / 2 - half);
      pen.lineTo(x, height / 2 + half);
      pen.stroke();
    }
  },
};

export function createSpectrumBars(
  container: HTMLElement,
  engine: AudioAnalysisEngine,
  { height = 24, width = 47 }: Partial<FillSize> = {},
): VisualizerHandle {
  return createCanvasVisual(container, engine, { className: "media-spectrum-detail", scene, width, height });
}
