/** A line that oscillates with the sound, and a second one that follows it */
import type { AudioAnalysisEngine, VisualizerHandle } from "../types/index.ts";
import { createCanvasVisual, type Scene, type ScenePlace, SHADES } from "./canvas-visual.ts";
import { readLevel } from "./read-level.ts";
import { SPECTRUM } from "./sound-levels.ts";
import { zoomDetail } from "./zoom-detail.ts";

/** The distance between two oscillations in screen pixels: in the bar, and on the stage */
const SWING = { small: 4.7, large: 34 };
const MAX_SWINGS = 56;
/** A wide line is drawn at a lower resolution to be fast enough. */
const PIXELS = 600_000;
/** How fast the second line follows, per second */
const FOLLOWS = 7;

/** Each oscillation is a separate line, because Chromium draws them faster than a long one. */
function trace(
  pen: CanvasRenderingContext2D,
  spectrum: Float32Array,
  { height, width, zoom }: ScenePlace,
  thick: number,
): void {
  const { detail } = zoomDetail(zoom);
  const gap = SWING.small * (1 - detail) + (SWING.large / zoom) * detail;
  const swings = Math.min(MAX_SWINGS, Math.max(6, Math.round(width / gap)));
  const middle = height / 2;
  let [x, y] = [thick / 2, middle];
  for (let swing = 1; swing <= swings; swing++) {
    const place = swing / swings;
    // Both ends stay still.
    const room = (middle - thick / 2) * Math.min(1, 5 * place, 5 * (1 - place));
    const level = readLevel(spectrum, (swing - 1) / swings, place);
    const nextX = thick / 2 + (width - thick) * place;
    const nextY = middle + (swing % 2 ? -1 : 1) * level * room;
    const turn = (x + nextX) / 2;
    pen.beginPath();
    pen.moveTo(x, y);
    pen.bezierCurveTo(turn, y, turn, nextY, nextX, nextY);
    pen.stroke();
    [x, y] = [nextX, nextY];
  }
}

function createScene(): Scene {
  const late = new Float32Array(SPECTRUM);
  return {
    draw(pen, place, { elapsed, life, spectrum }) {
      const { shades, zoom } = place;
      const { detail } = zoomDetail(zoom);
      const thick = 1.75 * (1 - detail) + (3.5 / zoom) * detail;
      pen.lineCap = "round";
      pen.lineWidth = thick;
      const way = 1 - Math.exp(-FOLLOWS * elapsed);
      for (let step = 0; step < SPECTRUM; step++) late[step]! += (spectrum[step]! - late[step]!) * way;
      if (life === 0) late.fill(0);
      pen.strokeStyle = shades[0]!;
      if (life > 0) trace(pen, late, place, thick);
      pen.strokeStyle = shades[SHADES - 1]!;
      trace(pen, spectrum, place, thick);
    },
    restart: () => void late.fill(0),
  };
}

export function createSpectrumLine(container: HTMLElement, engine: AudioAnalysisEngine): VisualizerHandle {
  const options = { className: "media-spectrum-line", scene: createScene(), pixels: PIXELS, width: 47, height: 24 };
  return createCanvasVisual(container, engine, options);
}
