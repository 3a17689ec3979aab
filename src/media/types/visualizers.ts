/** The part of the visualizers that the controls, the stage and the empty player use */

export interface FillSize {
  width: number;
  height: number;
}

/** A drawing that reacts to the current sound */
export interface VisualizerHandle {
  element: HTMLElement;
  /** Only listens to the sound if both are true. A hidden drawing is empty. */
  update(visible: boolean, playing: boolean): void;
  /** Draws at this size, or with null at its own size. With `sharp`, never uses fewer pixels than now. */
  fill(size: FillSize | null, options?: { sharp?: boolean }): void;
  /** Its own size, even while it fills another one */
  readonly base: FillSize;
  /** Updates the number of device pixels per CSS pixel. */
  rescale(): void;
  /** Restarts its animation, if it has one. */
  restart?(): void;
  destroy(): void;
}

/** Eight bars, one for each frequency band */
export interface HeatBars {
  update(visible: boolean, playing: boolean): void;
  destroy(): void;
}

/** One moment of the sound. All levels are between 0 and 1. */
export interface AudioFrame {
  /** Eight, from low to high */
  bands: Float32Array;
  /** The spectrum in the full resolution of the analysis */
  spectrum: Float32Array;
  /** 1 at a beat, then decreasing */
  beat: number;
  /** In milliseconds, as returned by `performance.now()` */
  time: number;
}

/** The page's only analysis of its own sound. It only runs while there are subscribers. */
export interface AudioAnalysisEngine {
  /** Calls back at most `framesPerSecond` times per second. Returns the function that ends it. */
  subscribe(listener: (frame: AudioFrame) => void, framesPerSecond?: number): () => void;
}

export const VISUALIZER_MODES = ["off", "bars", "line", "life", "orbs"] as const;
export type VisualizerMode = (typeof VISUALIZER_MODES)[number];

/** Where the stage shows a visualizer: nowhere, in a box above the player, or over the whole window */
export type StageVisualMode = "off" | "above" | "full";

/** Where the player stores data of an account on this device */
export type PlayerStorage = Pick<Storage, "getItem" | "setItem">;

export interface VisualizerPresenterOptions {
  labels: Readonly<Record<VisualizerMode, string>>;
  /** Stores the chosen visualizer; with null, it is forgotten when the page closes. */
  storage: PlayerStorage | null;
}

/** The button with the visualizer, in the bar or on the stage */
export interface VisualizerPresenter {
  /** Shows the visualizer, and switches to the next one when clicked */
  readonly element: HTMLElement;
  readonly mode: VisualizerMode;
  /** A new track restarts the visualizer. */
  update(visible: boolean, playing: boolean, trackKey: string): void;
  /** Remembers the current position of the button, so that its next move can be animated. */
  prepare(): void;
  /** Moves the button into an element, or with null back into the bar. */
  present(host: HTMLElement | null, options?: { animate?: boolean }): void;
  destroy(): void;
}

/** Adds its button to the bar. Returns null if the page can't capture its own sound. */
export type CreateVisualizerPresenter = (
  bar: HTMLElement,
  options: VisualizerPresenterOptions,
) => VisualizerPresenter | null;
