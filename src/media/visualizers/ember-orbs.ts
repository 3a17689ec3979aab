/** Glowing orbs, one for each frequency band, with rising embers. */
import type { AudioAnalysisEngine, VisualizerHandle } from "../types/index.ts";
import { createCanvasVisual, type Scene, SHADES } from "./canvas-visual.ts";
import { BANDS } from "./sound-levels.ts";
import { drawSparks, moveSparks, type Spark } from "./sparks.ts";
import { zoomDetail } from "./zoom-detail.ts";

const GLOW_SIZE = 160;
/** A soft glow only needs a sixth of the screen's pixels. */
const PIXELS = 340_000;
const MAX_EMBERS = 120;
/** In the bar there is only room for every other orb. */
const FEW = 4;

/** The positions of the orbs, as fractions of the box: low notes in the center, high ones around them */
const PLACES: readonly (readonly [x: number, y: number])[] = [
  [0.46, 0.54],
  [0.62, 0.42],
  [0.3, 0.4],
  [0.76, 0.6],
  [0.18, 0.62],
  [0.88, 0.36],
  [0.09, 0.34],
  [0.54, 0.22],
];

/** Draws one orb, to be scaled to any size. */
function paintGlow(loud: string, quiet: string): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = GLOW_SIZE;
  const pen = canvas.getContext("2d")!;
  const middle = GLOW_SIZE / 2;
  const glow = pen.createRadialGradient(middle, middle, 0, middle, middle, middle);
  // A transparent version of the same color. Fading to black would be visible on a light background.
  const clear = (color: string, share: number) => `oklab(from ${color} l a b / ${share}%)`;
  for (const [place, color] of [
    [0, clear(loud, 100)],
    [0.16, clear(loud, 94)],
    [0.26, clear(loud, 66)],
    [0.4, clear(quiet, 38)],
    [0.65, clear(quiet, 11)],
    [1, clear(quiet, 0)],
  ] as const) {
    glow.addColorStop(place, color);
  }
  pen.fillStyle = glow;
  pen.fillRect(0, 0, GLOW_SIZE, GLOW_SIZE);
  return canvas;
}

function createScene(): Scene {
  const embers: Spark[] = [];
  let glow: HTMLCanvasElement | undefined;
  let painted: readonly string[] = [];
  let time = 0;
  let due = 0;

  return {
    draw(pen, { height, shades, width, zoom }, { bands, beat, elapsed, life }) {
      if (!glow || painted !== shades) {
        glow = paintGlow(shades[SHADES - 1]!, shades[0]!);
        painted = shades;
      }
      time += elapsed * life;
      const { detail } = zoomDetail(zoom);
      const count = detail > 0 ? BANDS : FEW;
      const least = Math.min(width, height * 2);
      for (let orb = count - 1; orb >= 0; orb--) {
        const band = orb * (BANDS / count);
        const level = bands[band]!;
        const [x, y] = PLACES[orb]!;
        const sway = 0.035;
        const left = width * (x + sway * Math.sin(time * (0.5 + 0.07 * orb) + orb * 2.1));
        const top = height * (y + sway * Math.cos(time * (0.4 + 0.09 * orb) + orb * 1.3));
        // The orb grows with the beat but doesn't get brighter, to avoid large flashes.
        const radius = least * (0.09 + (0.21 - 0.012 * band) * level) * (1 + 0.05 * beat);
        pen.globalAlpha = 0.6 + 0.4 * Math.min(1, level * 1.5);
        pen.drawImage(glow, left - radius, top - radius, 2 * radius, 2 * radius);

        due += elapsed * life * level * level * (2 + 5 * detail);
        if (due < 1 || embers.length >= MAX_EMBERS) continue;
        due = 0;
        embers.push({
          x: left + (Math.random() - 0.5) * radius * 0.7,
          y: top - radius * 0.3 * Math.random(),
          speedX: (Math.random() - 0.5) * width * 0.06,
          speedY: -height * (0.08 + 0.14 * Math.random()),
          left: 1,
          lasts: 1.6 + 1.8 * Math.random(),
          size: 0.7 * (1 - detail) + ((2 + 2.5 * Math.random()) / zoom) * detail,
        });
      }
      moveSparks(embers, elapsed, 0.2, height * 0.06);
      if (life === 0) embers.length = 0;
      pen.fillStyle = shades[SHADES - 1]!;
      drawSparks(pen, embers, life);
    },
    restart() {
      embers.length = 0;
      time = Math.random() * 100;
    },
  };
}

export function createEmberOrbs(container: HTMLElement, engine: AudioAnalysisEngine): VisualizerHandle {
  const options = { className: "media-ember-orbs", scene: createScene(), leavesBox: true, pixels: PIXELS };
  return createCanvasVisual(container, engine, { ...options, width: 47, height: 24 });
}
