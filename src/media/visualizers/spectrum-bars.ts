/** The player's bars, drawn large: as many as fit, extending up and down from the center line */
import type { AudioAnalysisEngine, FillSize, VisualizerHandle } from "../types/index.ts";
import { createCanvasVisual, type Scene, SHADES } from "./canvas-visual.ts";
import { readLevel } from "./read-level.ts";
import { zoomDetail } from "./zoom-detail.ts";

/** In the player's bar: eight of them fill its 47 px */
const SMALL = { bar: 4, gap: 15 / 7 };
/** On the stage, in screen pixels */
const LARGE = { bar: 10, gap: 6 };

/** Calculates the positions of the bars. The first and the last one touch the edges. */
export function layOutBars(width: number, zoom: number): { bar: number; count: number; step: number } {
  const { detail } = zoomDetail(zoom);
  const between = (part: keyof typeof SMALL) => SMALL[part] * (1 - detail) + (LARGE[part] / zoom) * detail;
  const bar = between("bar");
  const count = Math.max(2, Math.round((width - bar) / (bar + between("gap"))) + 1);
  return { bar, count, step: (width - bar) / (count - 1) };
}

const scene: Scene = {
  draw(pen, { height, shades, width, zoom }, { spectrum }) {
    const { bar, count, step } = layOutBars(width, zoom);
    pen.lineWidth = bar;
    pen.lineCap = "round";
    // A separate line for each bar: Chromium draws them several times as fast as a combined path.
    for (let index = 0; index < count; index++) {
      const level = readLevel(spectrum, index / count, (index + 1) / count);
      // A line of length 0 wouldn't be drawn.
      const half = Math.max(0.01, ((height - bar) * level) / 2);
      const x = index * step + bar / 2;
      // Quiet bars aren't too dark, so that they stand out from the background.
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
