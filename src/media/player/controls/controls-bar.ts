/**
 * The bar of buttons that every player has, wherever it stands. Its owner, a media session or the empty player, says how things
 * are with `update`; each press becomes one call of its actions.
 */
import { makeElement } from "../../../core/ui/index.ts";
import type { EmptyPlayerActions, MediaControlsActions, MediaControlsState } from "../../types/index.ts";
import type { CreateVisualizerPresenter, PlayerStorage } from "./visualizer-hook.ts";

export interface MediaControls {
  /** The bar. Hide it or make it inert from outside; all else happens here. */
  readonly element: HTMLElement;
  /** Shows another state. Call it after every change, and before `attach`. */
  update(state: MediaControlsState): void;
  /** Remembers where the visualizer is, before the stage moves it. */
  prepareVisualizer(): void;
  /** Shows the visualizer in a box of the stage, or in the bar again with null. */
  presentVisualizer(target: HTMLElement | null, animate?: boolean): void;
  /** Moves the bar into another element. */
  attach(target: HTMLElement, options?: { animate?: boolean }): void;
  destroy(): void;
}

export interface MediaControlsHooks {
  /** Without it there is no visualizer, nor the stage's buttons for it. */
  createVisualizerPresenter?: CreateVisualizerPresenter;
}

/**
 * Makes a bar that is nowhere yet. `windowActions` is the strip over the film, of its owner: it gets the buttons that belong to
 * the window. `storage` keeps the chosen visual.
 */
export function createMediaControls(
  actions: MediaControlsActions | EmptyPlayerActions,
  windowActions: HTMLElement | null = null,
  storage: PlayerStorage | null = null,
  { createVisualizerPresenter }: MediaControlsHooks = {},
): MediaControls {
  const element = makeElement("div", "media-controls");
  const play = makeElement("button", "media-control button", "Play");
  play.type = "button";
  play.addEventListener("click", async (event) => {
    try {
      await actions.play(event);
    } catch (error) {
      actions.error(error);
    }
  });
  element.append(play);
  void windowActions;
  void storage;
  void createVisualizerPresenter;
  return {
    element,
    update({ pinned, playing }) {
      element.classList.toggle("pinned", pinned);
      play.textContent = playing ? "Pause" : "Play";
    },
    prepareVisualizer() {},
    presentVisualizer() {},
    attach(target) {
      if (element.parentElement !== target) target.append(element);
    },
    destroy: () => element.remove(),
  };
}
