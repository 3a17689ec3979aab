/** What the controls, the stage and the empty player use of the visualizers. */

export interface FillSize {
  width: number;
  height: number;
}

/** One drawing to the sound that plays. */
export interface VisualizerHandle {
  element: HTMLElement;
  /** It listens only while both are true, and a hidden one is empty. */
  update(visible: boolean, playing: boolean): void;
  /** Draws at this size, or at its own again; with `sharp` never with fewer pixels than now. */
  fill(size: FillSize | null, options?: { sharp?: boolean }): void;
  /** The own size while it fills another, else the present one */
  readonly base: FillSize;
  /** Looks again how many pixels a point has here. */
  rescale(): void;
  /** Begins its scene anew, where it has one. */
  restart?(): void;
  destroy(): void;
}

/** Eight bars, one for each band. */
export interface HeatBars {
  update(visible: boolean, playing: boolean): void;
  destroy(): void;
}

/** One moment of the sound. All levels lie between 0 and 1. */
export interface AudioFrame {
  /** Eight, from low to high */
  bands: Float32Array;
  /** As fine as the analysis is */
  spectrum: Float32Array;
  /** 1 at a beat, and falling after it */
  beat: number;
  /** Milliseconds, as `performance.now()` */
  time: number;
}

/** The page's one analysis of what it plays. It runs only while somebody listens. */
export interface AudioAnalysisEngine {
  /** Calls back at most `framesPerSecond` times a second; the answer ends it. */
  subscribe(listener: (frame: AudioFrame) => void, framesPerSecond?: number): () => void;
}

export const VISUALIZER_MODES = ["off", "bars", "line", "life", "orbs"] as const;
export type VisualizerMode = (typeof VISUALIZER_MODES)[number];

/** Where the stage shows a visual: nowhere, in a box above the player, or over everything. */
export type StageVisualMode = "off" | "above" | "full";

/** Where the player keeps what belongs to one account on this device. */
export type PlayerStorage = Pick<Storage, "getItem" | "setItem">;

export interface VisualizerPresenterOptions {
  labels: Readonly<Record<VisualizerMode, string>>;
  /** Keeps the chosen visual; null forgets it with the page. */
  storage: PlayerStorage | null;
}

/** The button that shows the sound, in the bar or on the stage. */
export interface VisualizerPresenter {
  /** Shows the visual, and goes on to the next one */
  readonly element: HTMLElement;
  readonly mode: VisualizerMode;
  /** Another track begins the visual anew. */
  update(visible: boolean, playing: boolean, trackKey: string): void;
  /** Remembers where the button is, for a move that people see. */
  prepare(): void;
  /** Moves the button into a host, or back into the bar with null. */
  present(host: HTMLElement | null, options?: { animate?: boolean }): void;
  destroy(): void;
}

/** Appends its button to the bar. Null where the page can't hear what it plays. */
export type CreateVisualizerPresenter = (
  bar: HTMLElement,
  options: VisualizerPresenterOptions,
) => VisualizerPresenter | null;
