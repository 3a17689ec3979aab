/**
 * A web of drifting nodes, each reacting to its own note. At a beat, the loudest one bursts and starts again elsewhere.
 */
import type { AudioAnalysisEngine, VisualizerHandle } from "../types/index.ts";
import { createCanvasVisual, type Scene, SHADES } from "./canvas-visual.ts";
import { SPECTRUM } from "./sound-levels.ts";
import { drawSparks, moveSparks, type Spark } from "./sparks.ts";
import { zoomDetail } from "./zoom-detail.ts";

interface Node {
  /** As fractions of the box */
  x: number;
  y: number;
  /**
   * Speeds are fractions of the box per second, so the drift looks the same at any size.
   */
  speedX: number;
  speedY: number;
  /** Its position in the spectrum */
  note: number;
  /** Grows from 0 to 1 after the node has appeared */
  grown: number;
}

/** The area per node in pixels, within limits */
const ROOM = 13_000;
const FEWEST = 9;
const MOST = 72;
/**
 * Checked only before a burst, so a last burst may exceed it: 199 sparks can become 225.
 */
const MAX_SPARKS = 200;
/** An increase by this much counts as a new beat. */
const BURST = 0.4;
const PIXELS = 1_200_000;

/** In the bar, and on the stage in screen pixels */
const SIZES = {
  reach: [19, 190],
  node: [1.1, 3.5],
  swell: [1.3, 13],
  link: [0.7, 1.5],
  spark: [0.7, 3.2],
  burst: [26, 620],
  sparks: [7, 26],
} as const;

/**
 * The vertical speed is doubled because the box is about twice as wide as high, which makes the
 * drift similar in all directions. The exponent favors low notes: a random 0.5 becomes about 0.41.
 * The result stays below 1, so the note is always a valid index.
 */
function newNode(): Node {
  const direction = Math.random() * 2 * Math.PI;
  const speed = 0.01 + 0.02 * Math.random();
  return {
    x: 0.04 + 0.92 * Math.random(),
    y: 0.08 + 0.84 * Math.random(),
    speedX: Math.cos(direction) * speed,
    speedY: Math.sin(direction) * speed * 2,
    note: Math.floor(Math.random() ** 1.3 * SPECTRUM),
    grown: 0,
  };
}

function createScene(): Scene {
  let nodes: Node[] = [];
  const sparks: Spark[] = [];
  let lastBeat = 0;

  return {
    draw(pen, { height, shades, width, zoom }, { beat, elapsed, life, spectrum }) {
      const { detail } = zoomDetail(zoom);
      // Blends the bar's size with the stage's size. The latter is divided by the zoom because the
      // pen draws in unzoomed units: with full detail at zoom 4, a reach of 190 becomes 47.5.
      const size = (name: keyof typeof SIZES) => SIZES[name][0] * (1 - detail) + (SIZES[name][1] / zoom) * detail;
      // The area is measured in screen pixels. A box of 47 by 24 gets the minimum of 9 nodes at
      // zoom 1, and 451,200 / 13,000, so 35, at zoom 20.
      const count = Math.min(MOST, Math.max(FEWEST, Math.round((width * height * zoom * zoom) / ROOM)));
      // A redraw without elapsed time can be a still picture, where nodes that start at 0 would
      // stay invisible. They appear fully grown then.
      while (nodes.length < count) nodes.push({ ...newNode(), grown: elapsed ? 0 : 1 });
      nodes.length = count;

      for (const node of nodes) {
        node.grown = Math.min(1, node.grown + elapsed * 1.5);
        node.x += node.speedX * elapsed * life;
        node.y += node.speedY * elapsed * life;
        // Sets the direction by the side instead of flipping it. A node still beyond the margin in
        // the next frame would otherwise turn back outward and get stuck there.
        if (node.x < 0.03 || node.x > 0.97) node.speedX = Math.abs(node.speedX) * (node.x < 0.5 ? 1 : -1);
        if (node.y < 0.06 || node.y > 0.94) node.speedY = Math.abs(node.speedY) * (node.y < 0.5 ? 1 : -1);
      }

      // Only a rise counts, since the beat decreases between two hits. From 0.5 back to 1 bursts,
      // from 0.7 to 1 doesn't.
      if (beat - lastBeat > BURST && life > 0 && sparks.length < MAX_SPARKS) {
        // Includes the growth, so that a node that has just appeared is unlikely to burst right
        // away.
        const strength = ({ grown, note }: Node) => grown * spectrum[note]!;
        const loudest = nodes.reduce((best, node) => (strength(node) > strength(best) ? node : best));
        const many = Math.round(SIZES.sparks[0] * (1 - detail) + SIZES.sparks[1] * detail);
        for (let index = 0; index < many; index++) {
          // Each spark gets its own sector of the circle and a random angle within it, so a burst
          // has no large gaps.
          const direction = ((index + Math.random()) / many) * 2 * Math.PI;
          const speed = size("burst") * (0.35 + 0.65 * Math.random());
          sparks.push({
            x: loudest.x * width,
            y: loudest.y * height,
            speedX: Math.cos(direction) * speed,
            speedY: Math.sin(direction) * speed,
            left: 1,
            lasts: 0.7 + 0.7 * Math.random(),
            size: size("spark"),
          });
        }
        // Replaces the node in place, keeping the count. This must follow the loop above, which
        // still reads the old position.
        Object.assign(loudest, newNode());
      }
      lastBeat = beat;
      moveSparks(sparks, elapsed, 0.85);
      // The last frame before rest must not leave sparks hanging in the air.
      if (life === 0) sparks.length = 0;

      const reach = size("reach");
      pen.lineWidth = size("link");
      pen.strokeStyle = shades[2]!;
      for (const [index, a] of nodes.entries()) {
        // Starting after the current node visits each pair once. With 72 nodes that is 2556 pairs
        // per frame.
        for (let other = index + 1; other < count; other++) {
          const b = nodes[other]!;
          const distance = Math.hypot((a.x - b.x) * width, (a.y - b.y) * height);
          if (distance >= reach) continue;
          const heard = Math.max(spectrum[a.note]!, spectrum[b.note]!);
          // A link fades out toward the reach, so it doesn't pop in or out. At half the reach,
          // between grown but silent nodes, it is 0.5 * 0.55 = 0.275.
          pen.globalAlpha = (1 - distance / reach) * Math.min(a.grown, b.grown) * (0.55 + 0.45 * heard);
          pen.beginPath();
          pen.moveTo(a.x * width, a.y * height);
          pen.lineTo(b.x * width, b.y * height);
          pen.stroke();
        }
      }
      // Otherwise the nodes would be as transparent as the last link.
      pen.globalAlpha = 1;
      for (const { grown, note, x, y } of nodes) {
        const level = spectrum[note]!;
        // Even a silent node uses shade 4 of 0 to 9, so it stands out from the links in shade 2. A
        // level above 1 would read past the end.
        pen.fillStyle = shades[Math.round((SHADES - 1) * (0.4 + 0.6 * level))]!;
        pen.beginPath();
        pen.arc(x * width, y * height, grown * (size("node") + size("swell") * level), 0, 2 * Math.PI);
        pen.fill();
      }
      pen.fillStyle = shades[SHADES - 1]!;
      drawSparks(pen, sparks, life);
    },
    // The next draw fills the empty web again.
    restart() {
      nodes = [];
      sparks.length = 0;
    },
  };
}

export function createNodeExplosions(container: HTMLElement, engine: AudioAnalysisEngine): VisualizerHandle {
  const size = { width: 47, height: 24 };
  const options = {
    className: "media-node-explosions",
    scene: createScene(),
    leavesBox: true,
    pixels: PIXELS,
    ...size,
  };
  return createCanvasVisual(container, engine, options);
}
