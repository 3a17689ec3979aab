/** What the bar expects of the visualizer in it: the button that shows the sound, here or on the stage. */
import type { VisualizerMode } from "../../types/index.ts";

/** Where the player keeps what belongs to one account on this device. */
export type PlayerStorage = Pick<Storage, "getItem" | "setItem">;

export interface VisualizerPresenterOptions {
  labels: Readonly<Record<VisualizerMode, string>>;
  /** Keeps the chosen visual; null forgets it with the page. */
  storage: PlayerStorage | null;
}

export interface VisualizerPresenter {
  /** The button that shows the visual, and goes on to the next one */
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
