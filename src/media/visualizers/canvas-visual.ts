/**
 * What all canvas visualizers share: when they listen, their size and resolution, their two colors, and how they come
 * to rest. Each visualizer adds a scene that draws one moment.
 */
import { makeElement } from "../../core/ui/index.ts";
import type { AudioAnalysisEngine, AudioFrame, FillSize, VisualizerHandle } from "../types/index.ts";
import { BANDS, SPECTRUM } from "./sound-levels.ts";
import { createStageOverlay, mayLeaveBox, type StageOverlay } from "./stage-overlay.ts";
import { readZoom } from "./zoom-detail.ts";

/** The number of shades between the colors for quiet and loud parts */
export const SHADES = 10;

export interface ScenePlace extends FillSize {
  /** The magnification compared to its own size. A pixel on the screen is 1 / zoom. */
  zoom: number;
  /** Colors from quiet to loud. A new array if they have changed. */
  shades: readonly string[];
}

export interface SceneSound extends Omit<AudioFrame, "time"> {
  /** From 0 (at rest) to 1 (playing). Scales all movements that don't depend on the sound. */
  life: number;
  /** Seconds since the last moment */
  elapsed: number;
}

export interface Scene {
  draw(pen: CanvasRenderingContext2D, place: ScenePlace, sound: SceneSound): void;
  restart?(): void;
}

export interface CanvasVisualOptions extends FillSize {
  className: string;
  scene: Scene;
  /** On the stage, it draws outside its box if there is room. */
  leavesBox?: boolean;
  /** The maximum number of pixels, because soft shapes don't need many */
  pixels?: number;
}

/** The number of pixels of a full screen. Larger areas are drawn at a lower resolution. */
const MAX_PIXELS = 1920 * 1080;
/** How long a visualizer takes to appear, or to come to rest when playing ends, in seconds */
const SETTLES = 0.5;
const MAX_STEP = 0.1;

/** Adds the canvas of a visualizer. */
export function createCanvasVisual(
  container: HTMLElement,
  engine: AudioAnalysisEngine,
  { className, height, leavesBox = false, pixels = MAX_PIXELS, scene, width }: CanvasVisualOptions,
): VisualizerHandle {
  const element = makeElement("canvas", `media-visual ${className}`);
  element.ariaHidden = "true";
  element.hidden = true;
  container.append(element);
  const pen = element.getContext("2d")!;

  let size: FillSize = { width, height };
  let base: FillSize | null = null;
  let overlay: StageOverlay | undefined;
  let density = 0;
  let shades: readonly string[] = [];
  let end: (() => void) | undefined;
  let frame: number | undefined;
  let last = 0;
  const sound = {
    spectrum: new Float32Array(SPECTRUM),
    bands: new Float32Array(BANDS),
    beat: 0,
    life: 0,
    elapsed: 0,
  };

  const readShades = () => {
    const { color: loud, outlineColor: quiet } = getComputedStyle(element);
    const found = Array.from({ length: SHADES }, (_, shade) => {
      return `color-mix(in oklab, ${loud} ${Math.round((100 * shade) / (SHADES - 1))}%, ${quiet})`;
    });
    if (found[0] !== shades[0] || found.at(-1) !== shades.at(-1)) shades = found;
  };

  const limitDensity = (wanted: number, area: FillSize) =>
    Math.min(wanted, Math.sqrt(pixels / Math.max(1, area.width * area.height)));

  /** Sets the canvas size. Returns whether that has cleared the canvas. */
  const resize = (least = 0): boolean => {
    const wanted = Math.max(least, readZoom(container) * devicePixelRatio);
    const next = limitDensity(wanted, size);
    const [across, down] = [Math.round(size.width * next), Math.round(size.height * next)];
    element.style.width = `${size.width}px`;
    element.style.height = `${size.height}px`;
    if (next === density && element.width === across && element.height === down) return false;
    density = next;
    element.width = across;
    element.height = down;
    return true;
  };

  const followOverlay = () => {
    const box = container.parentElement;
    const isWanted = leavesBox && base !== null && !element.hidden && box !== null && mayLeaveBox();
    if (isWanted && overlay?.canvas.nextElementSibling === box) return;
    overlay?.remove();
    overlay = isWanted ? createStageOverlay(box) : undefined;
    if (overlay) pen.clearRect(0, 0, element.width, element.height);
  };

  const draw = () => {
    const place = { ...size, zoom: readZoom(container), shades };
    if (!overlay) {
      pen.setTransform(1, 0, 0, 1, 0, 0);
      pen.clearRect(0, 0, element.width, element.height);
      pen.setTransform(density, 0, 0, density, 0, 0);
      scene.draw(pen, place, sound);
      return;
    }
    // The box may currently be moving.
    const { height, left, top, width } = element.getBoundingClientRect();
    const scale = overlay.resize(limitDensity(devicePixelRatio, { width: innerWidth, height: innerHeight }));
    const wide = overlay.canvas.getContext("2d")!;
    wide.setTransform(1, 0, 0, 1, 0, 0);
    wide.clearRect(0, 0, overlay.canvas.width, overlay.canvas.height);
    if (!width) return;
    const [across, down] = [(scale * width) / size.width, (scale * height) / size.height];
    wide.setTransform(across, 0, 0, down, left * scale, top * scale);
    scene.draw(wide, place, sound);
  };

  /** Advances the animation to a time in ms. */
  const step = (time: number) => {
    sound.elapsed = Math.min(MAX_STEP, Math.max(0, (time - last) / 1000));
    last = time;
    const way = sound.elapsed / SETTLES;
    sound.life = Math.min(1, Math.max(0, sound.life + (end ? way : -way)));
  };

  const onFrame = ({ bands, beat, spectrum, time }: AudioFrame) => {
    step(time);
    sound.spectrum.set(spectrum);
    sound.bands.set(bands);
    sound.beat = beat;
    draw();
  };

  /** Playing has ended: the levels decrease, then all movement stops. */
  const settle = (time: number) => {
    const before = sound.life;
    step(time);
    const rest = before > 0 ? sound.life / before : 0;
    for (const levels of [sound.spectrum, sound.bands]) {
      for (let index = 0; index < levels.length; index++) levels[index]! *= rest;
    }
    sound.beat *= rest;
    draw();
    frame = sound.life > 0 ? requestAnimationFrame(settle) : undefined;
  };

  const stop = () => {
    end?.();
    end = undefined;
    if (frame !== undefined) cancelAnimationFrame(frame);
    frame = undefined;
  };
  const beSilent = () => {
    sound.spectrum.fill(0);
    sound.bands.fill(0);
    sound.beat = sound.life = sound.elapsed = 0;
  };
  const redraw = () => {
    if (element.hidden) return;
    readShades();
    sound.elapsed = 0;
    draw();
  };
  // Another theme or folder has changed the colors. An invisible transition in the styles reports that.
  element.addEventListener("transitionend", redraw);

  return {
    element,
    update(visible, playing) {
      const wasHidden = element.hidden;
      element.hidden = !visible;
      if (!visible) {
        stop();
        beSilent();
        followOverlay();
        pen.setTransform(1, 0, 0, 1, 0, 0);
        pen.clearRect(0, 0, element.width, element.height);
        return;
      }
      followOverlay();
      if (playing) {
        if (end) return;
        stop();
        last = performance.now();
        end = engine.subscribe(onFrame);
      } else if (end) {
        stop();
        last = performance.now();
        frame = requestAnimationFrame(settle);
        return;
      }
      if (wasHidden || playing) {
        resize();
        redraw();
      }
    },
    fill(next, { sharp = false } = {}) {
      if (next) base ??= size;
      const before = density;
      size = next ?? base ?? size;
      if (!next) base = null;
      followOverlay();
      if (resize(sharp ? before : 0)) redraw();
    },
    get base() {
      return base ?? size;
    },
    rescale() {
      followOverlay();
      if (resize()) redraw();
    },
    restart() {
      scene.restart?.();
      redraw();
    },
    destroy() {
      stop();
      overlay?.remove();
      element.remove();
    },
  };
}
