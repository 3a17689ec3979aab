/** A canvas over the whole window. On the stage, sparks fly beyond the box of their visualizer. */
import { makeElement } from "../../core/ui/index.ts";

/** The visualizer fills the whole window, so there is nothing outside its box. */
const FULL = "media-stage-visual-full";

export interface StageOverlay {
  readonly canvas: HTMLCanvasElement;
  /** Fits the canvas to the window. Returns its number of pixels per point. */
  resize(density: number): number;
  remove(): void;
}

/** Whether a visualizer on the stage may draw outside its box */
export function mayLeaveBox(): boolean {
  return !document.body.classList.contains(FULL);
}

/** Below the content of the box, and ignored by the pointer */
export function createStageOverlay(box: HTMLElement): StageOverlay {
  const canvas = makeElement("canvas", "media-stage-overlay");
  canvas.ariaHidden = "true";
  box.before(canvas);
  return {
    canvas,
    resize(density) {
      const width = Math.round(innerWidth * density);
      const height = Math.round(innerHeight * density);
      if (canvas.width !== width) canvas.width = width;
      if (canvas.height !== height) canvas.height = height;
      return density;
    },
    remove: () => canvas.remove(),
  };
}
