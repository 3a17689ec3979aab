/** A canvas over the whole window: on the stage, sparks fly beyond the box of their visual. */
import { makeElement } from "../../core/ui/index.ts";

/** The stage gives the visual the whole window, which leaves nothing beyond it. */
const FULL = "media-stage-visual-full";

export interface StageOverlay {
  readonly canvas: HTMLCanvasElement;
  /** Fits the canvas to the window and answers how many of its pixels a point has. */
  resize(density: number): number;
  remove(): void;
}

/** Whether a visual in a box of the stage may leave it */
export function mayLeaveBox(): boolean {
  return !document.body.classList.contains(FULL);
}

/** Lies below what stands in the box: nobody can touch it. */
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
