/**
 * The places in which the player can be shown, with a video that the page creates itself: `npx vite
 * tests/pages/media-surface`. The bar works: its eye makes the video float, and its other buttons lead to the small
 * window and to the stage. "?sound" plays sound without a picture, "?dim" and "?light" choose a theme, "?lang=de" a
 * language, and "?reduced" turns motion off. Only positions are saved.
 */
import "./media-surface.css";
import { installBookmarks } from "../../../src/bookmarks/index.ts";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import { installBasicTooltip, makeElement } from "../../../src/core/ui/index.ts";
import "../../../src/media/embeds/embeds.css";
import { createMediaControls } from "../../../src/media/player/controls/index.ts";
import { keySuffixedStorage } from "../../../src/media/player/state/index.ts";
import {
  applyVideoBrightness,
  canCaptureFrame,
  MediaPanel,
  MediaStage,
  mediaSlideController,
  offerFrameIcon,
  readVideoBrightness,
  saveVideoBrightness,
  settleStage,
  videoBrightnessSurface,
} from "../../../src/media/player/surface/index.ts";
import type { MediaControlsActions, MediaControlsState, WidgetLayout } from "../../../src/media/types/index.ts";
import { createAudioAnalysis, createVisualizerPresenter } from "../../../src/media/visualizers/index.ts";
import { openMusic } from "../../../src/media/visualizers/music-fixture.ts";
import { AppState } from "../../../src/server/state/index.ts";
import { makeSampleVideo } from "./make-sample-video.ts";

const parameters = new URLSearchParams(location.search);
installPagePlugins();
installBookmarks();
Object.assign(AppState.bookmarks, { hash: "a".repeat(30), layout: "user" });
for (const theme of ["dim", "light"]) {
  for (const { classList } of [document.documentElement, document.body]) classList.toggle(theme, parameters.has(theme));
}
// Set before the panel and the stage exist, so they find the wish for less motion from the start.
document.body.classList.toggle("reducedMotion", parameters.has("reduced"));
await setLanguage({ language: parameters.get("lang") ?? "en", modified: 1 }, { writeLocal: false, writeCookie: false });
installBasicTooltip(
  { keydown() {}, keyup() {}, reset() {}, isKeyboardNavigationActive: () => true },
  new AbortController().signal,
);

const isSound = parameters.has("sound");
/**
 * Sound has a fixed height and a film a ratio. The anchor below gets the same measures as custom
 * properties, so the two must agree.
 */
const layout: WidgetLayout = isSound ? { shape: "audio", height: 152 } : { shape: "video", ratio: "16/9" };
/**
 * One storage for the panel, the stage, the controls and the brightness, so what one of them saves
 * under a key is there for the others.
 */
const store = keySuffixedStorage(window, "test");

// ---------- The list with the player's row ----------

const lists = makeElement("main");
lists.id = "page";
const sheet = makeElement("section", "menuList");
const details = makeElement("div", "linkDetails");
const anchor = makeElement("div", "linkDetailsRow linkDetailsEmbed embed-sized embed-with-bar");
anchor.style.setProperty("--embed-ratio", "16 / 9");
if (isSound) anchor.style.setProperty("--embed-height", "152px");
const rowHome = makeElement("div");
rowHome.append(anchor);
details.append(makeElement("h3", "", "The harbour at night"), rowHome);
for (let line = 0; line < 24; line++) details.append(makeElement("p", "", `Line ${line + 1} of the details`));
sheet.append(details);
lists.append(sheet);
document.body.append(lists);

const host = makeElement("div", "media-surface media-active-session");
const widget = makeElement("div", "linkDetailsEmbed embed-sized");
const film = makeElement("video");
// With loop set, the short film starts again instead of ending.
film.controls = film.loop = film.muted = true;
// The recording runs in real time, so the module waits here for about three seconds. The session,
// the bar and the ready mark all come after it.
film.src = await makeSampleVideo();
widget.append(film);
document.body.append(host);
host.append(widget);

// ---------- Simulated media session ----------

let state: MediaControlsState = {
  ...{ pinned: false, floating: false, compact: false, staged: false, playing: false, changing: null, partial: false },
  ...{ activated: true, requiredVideo: false, stageVisualAvailable: false, stageVisual: "off", frameIcon: false },
  ...{ brightness: null, brightnessMode: null, deletableTrack: null, tag: "heart", tagged: false, tagDisabled: false },
  ...{ playbackMode: "folder", providers: [], loop: true, folderPin: null, searchPlayback: null, upcoming: null },
  ...{ folderId: "329", mediaTitle: "The harbour at night", mediaUrl: "https://films.example.org/harbour" },
  ...{ provider: "directVideo", providerName: "Lichtspiel" },
  attribution: { title: "The harbour at night", creator: "Anna Weil", url: "https://films.example.org/harbour" },
};

const panel = new MediaPanel(host, {
  storage: store,
  ratio: layout.ratio,
  fixedHeight: layout.height,
  // A function and not a value, because state is replaced by a new object at every change.
  isCompact: () => state.compact,
  onUnavailable: () => change({ pinned: false, floating: false, message: "No room" }),
});
/**
 * The callbacks name controls, a constant that is only defined further down. This works as long as
 * the stage doesn't call them while it is being constructed.
 */
const stage = new MediaStage({
  layout,
  storage: store,
  onExit: () => showStage(false),
  onVisual: (box, animate) => controls.presentVisualizer(box, animate),
  onPrepare: () => controls.prepareVisualizer(),
  onChange: () => change({}),
});

/** Pages in a browser can't capture their own sound, so the visualizers use a silent piece of music. */
const analysis = createAudioAnalysis(openMusic);

/**
 * The single way to alter the session: it merges the changes, derives brightness, visual and frame
 * icon from the result, then passes it to the bar and the panel. An empty object is enough to
 * derive everything again.
 */
function change(changes: Partial<MediaControlsState>, eyeToggle = false): void {
  state = { ...state, ...changes };
  const { compact, floating, pinned, playing, staged } = state;
  const place = { video: !isSound, staged, compact, widgetVisible: floating, pinned, floating };
  const brightnessMode = videoBrightnessSurface(place);
  // Without a surface that has a brightness, the mode is null and so is the brightness; the film
  // is then shown with 0. Otherwise the value comes from the storage, not from the previous state.
  const brightness = brightnessMode && readVideoBrightness(store, brightnessMode);
  applyVideoBrightness(host, brightness ?? 0);
  // The stage owns these two values. They are copied at every change and overwrite whatever the
  // caller passed for them.
  const { visual, visualAvailable } = stage;
  state = { ...state, brightness, brightnessMode, stageVisual: visual, stageVisualAvailable: visualAvailable };
  state.frameIcon = !isSound && canCaptureFrame(host);
  const { classList } = document.body;
  classList.toggle("media-desktop-compact", compact);
  // True only for a small window that shows neither the film nor the stage, where just the bar is
  // left.
  classList.toggle("media-desktop-controls-only", compact && !floating && !staged);
  controls.update(state);
  // A pinned bar belongs to the page, any other to the player's row in the list.
  controls.attach(pinned ? document.body : rowHome);
  panel.retain(pinned || playing);
  // The panel also floats in a small window, even with the film hidden, but is attached to the bar
  // only outside it. Pinned and floating gives (true, attached); after a change to compact it is
  // (true, not attached).
  panel.pin(floating || compact, { attached: pinned && !compact, eyeToggle });
}

/**
 * The stage switches first, because change() reads its visual. Leaving it sets compact to false
 * but keeps pinned and floating true, so the film goes on floating over the page.
 */
function showStage(staged: boolean): void {
  stage.set(staged);
  settleStage();
  change({ staged, compact: staged, pinned: true, floating: true });
}

const ignored = () => {};
const actions: MediaControlsActions = {
  ...{ previous: ignored, next: ignored, location: ignored, deleteTrack: ignored, playbackMode: ignored },
  ...{ loop: ignored, searchOption: ignored, pinFolder: ignored, chooseTag: ignored, searchTag: ignored },
  ...{ openManager: ignored, closeWindow: () => change({ pinned: false, floating: false, compact: false }) },
  // Unlike closeWindow above, this leaves compact as it is.
  closeControls: () => change({ pinned: false, floating: false }),
  // Doesn't touch state.playing. The listeners for "play" and "pause" below do that, so the bar
  // also follows the film's own controls.
  play: () => (film.paused ? film.play() : film.pause()),
  pin: () => change({ pinned: !state.pinned }),
  // Outside the small window the eye toggles the film and pins the bar, and tells the panel that
  // the eye was the cause. Inside it, the order depends on the direction: hiding slides first and
  // changes the state in the callback, while showing changes the state first, so the film is there
  // to slide in.
  video() {
    const { compact, floating } = state;
    if (!compact) change({ pinned: true, floating: !floating }, true);
    else if (floating) mediaSlideController().hide(() => change({ floating: false }));
    else {
      change({ floating: true });
      mediaSlideController().show();
    }
  },
  detach: () => change({ compact: !state.compact, pinned: true }),
  fullscreen: () => showStage(!state.staged),
  stageVisualizer: () => stage.toggleVisual(),
  stageVisualizerFull: () => stage.toggleVisualFull(),
  frameIcon: () =>
    offerFrameIcon({
      host,
      stack: { stack_id: 1 } as never,
      current: () => true,
      onError: (message) => change({ message }),
    }),
  // Without commit the value is only applied to the picture. With it, the value is saved before
  // change() runs, because change() reads the brightness from the storage and would otherwise
  // bring back the old one.
  brightness(value, commit) {
    applyVideoBrightness(host, value);
    if (!commit) return;
    saveVideoBrightness(store, state.brightnessMode as "pip", value);
    change({});
  },
  playbackFolders: () => ({ getLocations: () => [], openId: null, previewFor: () => null }),
  toggleTag: () => change({ tagged: !state.tagged }),
  drag: (phase, event) => stage.drag(phase, event),
  resetDrag: () => stage.reset(),
  error: (error) => change({ message: String(error) }),
};
/**
 * The strip comes from the panel, so the panel must exist before the controls.
 */
const controls = createMediaControls(actions, panel.windowActions, store, {
  createVisualizerPresenter: (bar, options) => createVisualizerPresenter(bar, options, { analysis }),
});
for (const type of ["play", "pause"]) film.addEventListener(type, () => change({ playing: !film.paused }));

// The panel gets its anchor before the first change, which may already place it. That change needs
// panel, stage and controls, so it can't come earlier.
panel.attach(anchor);
change({});
// Lets a script or the console drive the session through the same functions as the buttons.
Object.assign(window, { change, showStage, panel, stage });
document.body.dataset["ready"] = "";
