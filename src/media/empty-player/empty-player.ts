/**
 * The small player that the tray opens while nothing is playing: the bar without a track. Each click is sent to the
 * manager, which plays its folder. The actual player then replaces this window.
 */
// The appearance of the small window
import "../player/surface/media-panel.css";
import type { EmptyPlayerBridge } from "../../../shared/desktop/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { createMediaControls } from "../player/controls/index.ts";
import type { MediaControlsState } from "../types/index.ts";

const BARS = 8;

/** The state until a manager reports what it could play */
const NOTHING: MediaControlsState = {
  pinned: true,
  floating: false,
  compact: true,
  playing: false,
  changing: null,
  partial: false,
  activated: false,
  requiredVideo: false,
  staged: false,
  stageVisualAvailable: false,
  stageVisual: "off",
  frameIcon: false,
  brightness: null,
  brightnessMode: null,
  deletableTrack: null,
  tag: "heart",
  tagged: false,
  tagDisabled: true,
  playbackMode: "recursive",
  providers: [],
  loop: false,
  folderPin: null,
  searchPlayback: null,
  mediaTitle: "",
  mediaUrl: "",
  provider: "",
  providerName: "",
  attribution: null,
  upcoming: null,
};

/** The visualizer of a player without sound */
function makeStillBars(): HTMLElement {
  const bars = makeElement("div", "media-visualizer");
  bars.ariaHidden = "true";
  bars.append(...Array.from({ length: BARS }, () => makeElement("i")));
  return bars;
}

/** Fills the page. `windowActions` contains the window's buttons. */
export function startEmptyPlayer(bridge: EmptyPlayerBridge, windowActions: HTMLElement): void {
  let state: Partial<MediaControlsState> = {};
  const controls = createMediaControls(
    {
      empty: true,
      previous: () => bridge.act("previous"),
      play: () => bridge.act("play"),
      next: () => bridge.act("next"),
      providers: (filter) => bridge.act("providers", filter),
      providerChoices: () => state.choices ?? [],
      openManager: () => bridge.act("manager"),
      closeWindow: () => bridge.act("close"),
      error: (error) => console.error("[empty player] An action failed.", error),
    },
    windowActions,
  );
  const bar = controls.element;
  bar.querySelector(".media-player-credit")?.after(makeStillBars());

  const show = (next: unknown) => {
    state = (next ?? {}) as Partial<MediaControlsState>;
    controls.update({ ...NOTHING, ...state, compact: true, pinned: true });
    // The page has no tooltips of its own, so use those of the system.
    for (const button of document.querySelectorAll<HTMLElement>(".basic-tooltip")) {
      button.title = button.dataset["title"] ?? "";
    }
  };
  show(null);
  controls.attach(document.body, { animate: false });
  bridge.onQueueState(show);
  window.addEventListener("keydown", ({ defaultPrevented, key }) => {
    if (key === "Escape" && !defaultPrevented) bridge.act("close");
  });
}
