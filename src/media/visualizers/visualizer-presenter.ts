/**
 * The button in the player's bar that shows the visualizer. Each click switches to the next one. On the stage, the same
 * button fills its box there.
 */
import "./visualizers.css";
import { isMotionReduced } from "../../core/preferences/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import {
  type AudioAnalysisEngine,
  type FillSize,
  VISUALIZER_MODES,
  type VisualizerHandle,
  type VisualizerMode,
  type VisualizerPresenter,
  type VisualizerPresenterOptions,
} from "../types/index.ts";
import { getAudioAnalysis } from "./audio-analysis.ts";
import { type CreateDetail, createSpectrumMeter, type Report } from "./spectrum-meter.ts";
import { readZoom } from "./zoom-detail.ts";

type CreateVisual = (container: HTMLElement, engine: AudioAnalysisEngine) => VisualizerHandle;
type LoadedMode = Exclude<VisualizerMode, "off" | "bars">;
/**
 * Each mode except "off" and "bars" must have an entry here. The bars need no loader of their own,
 * only one for their finer spectrum.
 */
export type VisualizerLoaders = { barsDetail(): Promise<CreateDetail> } & Record<
  LoadedMode,
  () => Promise<CreateVisual>
>;

/** Their code is loaded when they are first shown. */
const VISUALIZER_LOADERS: VisualizerLoaders = {
  barsDetail: async () => (await import("./spectrum-bars.ts")).createSpectrumBars,
  line: async () => (await import("./spectrum-line.ts")).createSpectrumLine,
  life: async () => (await import("./node-explosions.ts")).createNodeExplosions,
  orbs: async () => (await import("./ember-orbs.ts")).createEmberOrbs,
};

const MODE_KEY = "dovenix_media_visualizer";
/** The same duration as for the other boxes of the stage */
const MOVE_TIME = 450;
const MOVE_EASING = "cubic-bezier(0.2, 0.8, 0.2, 1)";

/**
 * The key tells `refresh` whether the current view still matches the mode.
 */
interface View extends Omit<VisualizerHandle, "element"> {
  key: "bars" | LoadedMode;
}

export interface PresenterHooks {
  analysis?: AudioAnalysisEngine | null;
  loaders?: VisualizerLoaders;
  report?: Report;
}

const isMode = (word: unknown): word is VisualizerMode => (VISUALIZER_MODES as readonly unknown[]).includes(word);

/**
 * Three decimals are kept, so 1.23456 becomes 1.235.
 */
const round = (zoom: number) => Math.round(zoom * 1000) / 1000;

/** Adds the button to the bar. Returns null if the page can't capture its own sound. */
export function createVisualizerPresenter(
  bar: HTMLElement,
  { labels, storage }: VisualizerPresenterOptions,
  {
    analysis = getAudioAnalysis(),
    loaders = VISUALIZER_LOADERS,
    report = (message, error) => console.warn(message, error),
  }: PresenterHooks = {},
): VisualizerPresenter | null {
  if (!analysis) return null;
  const button = makeElement("button", "media-visualizer basic-tooltip");
  button.type = "button";
  button.hidden = true;
  bar.append(button);

  let mode = readMode();
  const loaded = new Map<LoadedMode, CreateVisual>();
  const loading = new Set<LoadedMode>();
  let view: View | undefined;
  // The view that was last given the size of a box. Only this one has to be told when the box is
  // gone.
  let filled: View | undefined;
  let visible = false;
  let playing = false;
  let lastTrack: string | undefined;
  let isDestroyed = false;
  // Where the button was before it first moved to a box, or undefined while it is at home.
  let home: { parent: Node; next: Node | null } | undefined;
  let host: HTMLElement | null = null;
  let start: DOMRect | undefined;
  let move: Animation | undefined;
  /** True from the start of the preparations for the animation */
  let isMoving = false;

  function readMode(): VisualizerMode {
    try {
      const stored = storage?.getItem(MODE_KEY);
      if (isMode(stored)) return stored;
    } catch (error) {
      report("[visualizer] Could not read the visualizer preference.", error);
    }
    return "bars";
  }

  // Loads a visualizer once, even if `refresh` asks for it repeatedly. The key leaves `loading`
  // after a failure too, so that choosing the mode again makes a new attempt.
  const load = async (key: LoadedMode) => {
    if (loading.has(key)) return;
    loading.add(key);
    try {
      loaded.set(key, await loaders[key]());
    } catch (error) {
      report(`[visualizer] Could not load the visualizer "${key}".`, error);
      // Only falls back if the user hasn't switched to another mode meanwhile. The stored
      // preference isn't changed, so the next presenter tries the same mode again.
      if (mode === key) mode = "bars";
    }
    loading.delete(key);
    refresh();
  };

  const makeView = (key: View["key"], engine: AudioAnalysisEngine): View => {
    const made =
      key === "bars"
        ? createSpectrumMeter(button, engine, loaders.barsDetail, report)
        : loaded.get(key)!(button, engine);
    // The key is added to the handle itself. A copy by spreading would turn getters such as
    // `detailed` into fixed values.
    return Object.assign(made, { key });
  };

  // Brings the button and its view in line with the mode, the host and the playback state. Clicks,
  // updates, moves and finished loads all end up here, so it must be harmless to call repeatedly.
  const refresh = () => {
    if (isDestroyed) return;
    button.ariaLabel = button.dataset["title"] = labels[mode];
    button.dataset["visualizer"] = mode;
    button.hidden = !visible;
    // On the stage, it is in another element but keeps the color of its folder.
    const { folderId } = bar.dataset;
    if (host && folderId) host.dataset["folderId"] = folderId;
    else if (host) delete host.dataset["folderId"];

    // "off" shows the bars too, but below they are told that nothing is playing.
    const key = mode === "off" ? "bars" : mode;
    const isMissing = key !== "bars" && !loaded.has(key);
    button.classList.toggle("loading", isMissing);
    if (isMissing) {
      // The previous view stays and follows the playback until the new code has arrived. Then
      // `load` calls `refresh` again.
      view?.update(visible, playing);
      void load(key);
      return;
    }
    if (view?.key !== key) {
      view?.destroy();
      view = makeView(key, analysis);
    }
    view.update(visible, playing && mode !== "off");
    layOut(view);
  };

  // Scales the button to its host, or returns the view to its normal size if there is none.
  const layOut = (shown: View) => {
    // A newly made view was never filled, so it must not get the `fill(null)` that was meant for
    // its predecessor.
    if (filled !== shown) filled = undefined;
    if (!host) {
      button.style.zoom = "";
      if (filled) {
        filled = undefined;
        // During the animation the view keeps its sharp drawing. `arrive` rescales it at the end.
        shown.fill(null, { sharp: isMoving });
      } else if (!isMoving) shown.rescale();
      return;
    }
    const { clientHeight, clientWidth } = host;
    const { height, width }: FillSize = shown.base;
    // The smaller ratio wins so that the base size fits in both directions. A box of 941 × 240
    // with a base of 47 × 24 gives min(20.02, 10) = 10, and the view is then filled with 94.1 ×
    // 24.
    const zoom = round(Math.min(clientWidth / width, clientHeight / height));
    // A box without a size, for example a hidden one, leaves the last layout as it is.
    if (!(zoom > 0)) return;
    button.style.zoom = String(zoom);
    filled = shown;
    shown.fill({ width: clientWidth / zoom, height: clientHeight / zoom });
    shown.rescale();
  };

  // Ends a move, but only the current one: events of an animation that has been replaced are
  // ignored.
  const arrive = (moved: Animation | undefined) => {
    if (move !== moved) return;
    move = undefined;
    isMoving = false;
    if (!isDestroyed) view?.rescale();
  };

  // Moves the button into the box, or back to where it came from. When it goes from one box
  // directly to another, `home` still refers to the first place.
  const place = (next: HTMLElement | null) => {
    if (next && next !== button.parentElement) {
      home ??= { parent: button.parentNode ?? bar, next: button.nextSibling };
      next.append(button);
    } else if (!next && home) {
      const { next: before, parent } = home;
      // If the old neighbor has left the parent meanwhile, the button is appended at the end,
      // because `insertBefore` would throw.
      parent.insertBefore(button, before?.parentNode === parent ? before : null);
      home = undefined;
    }
    host = next;
  };

  button.addEventListener("click", () => {
    // After the last mode, the remainder leads back to the first.
    mode = VISUALIZER_MODES[(VISUALIZER_MODES.indexOf(mode) + 1) % VISUALIZER_MODES.length]!;
    try {
      storage?.setItem(MODE_KEY, mode);
    } catch (error) {
      report("[visualizer] Could not store the visualizer preference.", error);
    }
    refresh();
  });
  refresh();

  return {
    element: button,
    get mode() {
      return mode;
    },
    update(nextVisible, nextPlaying, trackKey) {
      visible = nextVisible;
      playing = nextPlaying;
      // The first update has no previous track to compare with, so it doesn't restart anything.
      if (lastTrack !== undefined && lastTrack !== trackKey) view?.restart?.();
      lastTrack = trackKey;
      refresh();
    },
    prepare() {
      // Must run before `present`, because the old position can't be measured once the button has
      // moved. A hidden or detached button has none, and is then placed without an animation.
      start = button.isConnected && !button.hidden ? button.getBoundingClientRect() : undefined;
    },
    present(next, { animate = false } = {}) {
      const from = animate && !isMotionReduced() ? start : undefined;
      start = undefined;
      place(next);
      if (isDestroyed) return;
      if (!from?.width) {
        refresh();
        return;
      }
      const before = move;
      // Cleared before cancelling, so that the cancel event of the old animation no longer matches
      // in `arrive`. Cancelling also removes its transform, which would distort the measurement of
      // the destination.
      move = undefined;
      before?.cancel();
      // Set before `refresh`, since `layOut` depends on it.
      isMoving = true;
      refresh();
      const to = button.getBoundingClientRect();
      if (!to.width) {
        arrive(undefined);
        return;
      }
      const zoom = readZoom(button);
      // The distances are measured on the screen, but the button's own zoom enlarges its
      // translation. At zoom 10, a distance of 300 px needs a translation of 30 px.
      const way = `translate(${(from.left - to.left) / zoom}px, ${(from.top - to.top) / zoom}px)`;
      // Starts at the old size: from 47 px to a width of 470 px, the scale begins at 0.1.
      const transform = `${way} scale(${from.width / to.width}, ${from.height / to.height})`;
      const moved = button.animate(
        [
          { transform, transformOrigin: "0 0" },
          { transform: "none", transformOrigin: "0 0" },
        ],
        { duration: MOVE_TIME, easing: MOVE_EASING },
      );
      move = moved;
      moved.onfinish = moved.oncancel = () => arrive(moved);
    },
    destroy() {
      // Set first, so that loads and animations that end later don't touch the destroyed view.
      isDestroyed = true;
      move?.cancel();
      view?.destroy();
      button.remove();
    },
  };
}
