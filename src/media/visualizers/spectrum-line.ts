/** One line that swings with the sound, and two that follow it. */
import type { AudioAnalysisEngine, VisualizerHandle } from "../types/index.ts";
import { createCanvasVisual, type Scene, type ScenePlace, SHADES } from "./canvas-visual.ts";
import { readLevel } from "./read-level.ts";
import { SPECTRUM } from "./sound-levels.ts";
import { zoomDetail } from "./zoom-detail.ts";

/** Between two swings, in points of the screen: in the bar, and on the stage */
const SWING = { small: 4.7, large: 22 };
const MOST_SWINGS = 80;
/** How fast the others follow, a second, and how strong they are */
const FOLLOWERS = [
  { speed: 5, strength: 0.35 },
  { speed: 11, strength: 0.6 },
];

function trace(spectrum: Float32Array, { height, width, zoom }: ScenePlace, thick: number): Path2D {
  const { detail } = zoomDetail(zoom);
  const gap = SWING.small * (1 - detail) + (SWING.large / zoom) * detail;
  const swings = Math.min(MOST_SWINGS, Math.max(6, Math.round(width / gap)));
  const path = new Path2D();
  const middle = height / 2;
  let [x, y] = [thick / 2, middle];
  path.moveTo(x, y);
  for (let swing = 1; swing <= swings; swing++) {
    const place = swing / swings;
    // Its ends lie still.
    const room = (middle - thick / 2) * Math.min(1, 5 * place, 5 * (1 - place));
    const level = readLevel(spectrum, (swing - 1) / swings, place);
    const nextX = thick / 2 + (width - thick) * place;
    const nextY = middle + (swing % 2 ? -1 : 1) * level * room;
    const turn = (x + nextX) / 2;
    path.bezierCurveTo(turn, y, turn, nextY, nextX, nextY);
    [x, y] = [nextX, nextY];
  }
  return path;
}

function createScene(): Scene {
  const followers = FOLLOWERS.map((each) => ({ ...each, spectrum: new Float32Array(SPECTRUM) }));
  return {
    draw(pen, place, { elapsed, life, spectrum }) {
      const { shades, zoom } = place;
      const { detail } = zoomDetail(zoom);
      const thick = 1.75 * (1 - detail) + (3.5 / zoom) * detail;
      pen.lineCap = pen.lineJoin = "round";
      pen.lineWidth = thick;
      for (const { speed, spectrum: late, strength } of followers) {
        const way = 1 - Math.exp(-speed * elapsed);
        for (let step = 0; step < SPECTRUM; step++) late[step]! += (spectrum[step]! - late[step]!) * way;
        if (life === 0) late.fill(0);
        pen.globalAlpha = strength * life;
        pen.strokeStyle = shades[0]!;
        if (life > 0) pen.stroke(trace(late, place, thick));
      }
      pen.globalAlpha = 1;
      pen.strokeStyle = shades[SHADES - 1]!;
      pen.stroke(trace(spectrum, place, thick));
    },
    restart() {
      for (const { spectrum } of followers) spectrum.fill(0);
    },
  };
}

export function createSpectrumLine(container: HTMLElement, engine: AudioAnalysisEngine): VisualizerHandle {
  const options = { className: "media-spectrum-line", scene: createScene(), width: 47, height: 24 };
  return createCanvasVisual(container, engine, options);
}
