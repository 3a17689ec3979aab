/**
 * The player's bar in all its states: `npx vite tests/pages/media-controls`. Its buttons work, and change the bar to
 * which they belong. "?dim" and "?light" choose a theme, "?lang=de" a language. "?one=5" shows a single bar by its
 * number; "?compact" makes the page a small window, with a bridge that reports the height of its menus.
 */
import "../../../src/core/styles/base.css";
import "./media-controls.css";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import { installBasicTooltip, makeElement } from "../../../src/core/ui/index.ts";
import { processIcon } from "../../../src/lists/index.ts";
import { playingVideo } from "../../../src/media/player/controls/controls-fixture.ts";
import { createMediaControls, type MediaControls } from "../../../src/media/player/controls/index.ts";
import type {
  CreateVisualizerPresenter,
  EmptyPlayerActions,
  MediaControlsActions,
  MediaControlsState,
} from "../../../src/media/types/index.ts";
import { buildFolderLocations } from "../../../src/suggestions/index.ts";
import { makeSampleTree } from "../lists/sample-tree.ts";

/**
 * Parsed once and read throughout the page: for the theme, the language, the compact window and
 * the number of a single sample.
 */
const parameters = new URLSearchParams(location.search);
installPagePlugins();
// The second argument of toggle forces the result, so a theme is added if its parameter is present
// and removed otherwise, on both the root element and the body.
for (const theme of ["dim", "light"]) {
  for (const { classList } of [document.documentElement, document.body]) classList.toggle(theme, parameters.has(theme));
}
// The await holds back the rest of the module, so no bar is built before the language is set.
await setLanguage({ language: parameters.get("lang") ?? "en", modified: 1 }, { writeLocal: false, writeCookie: false });
// Nobody keeps the controller of this signal, so it is never aborted and the tooltips last as long
// as the page. The keyboard is a stub that reports navigation as active at every call.
installBasicTooltip(
  { keydown() {}, keyup() {}, reset() {}, isKeyboardNavigationActive: () => true },
  new AbortController().signal,
);

/**
 * Fragments of a state. Samples spread them before their own fields, so a sample can override what
 * a fragment sets.
 */
const file: Partial<MediaControlsState> = { provider: "directVideo", providerName: "Video file", attribution: null };
const row: Partial<MediaControlsState> = { pinned: false, tag: null };
const small: Partial<MediaControlsState> = { compact: true, floating: false };
const nothing: Partial<MediaControlsState> = {
  ...small,
  playing: false,
  canPlay: true,
  playbackMode: "recursive",
  deletableTrack: null,
  folderId: null,
};

interface Sample {
  name: string;
  state: Partial<MediaControlsState>;
  empty?: boolean;
}

/**
 * The order matters: "?one=" counts from 1 in this list, so an entry inserted in the middle shifts
 * the numbers after it.
 */
const samples: readonly Sample[] = [
  { name: "Paused: the visual rests", state: { playing: false } },
  { name: "Playing, tagged, the film floats", state: { tagged: true, floating: true } },
  { name: "The next track is on its way", state: { changing: "next" } },
  { name: "The player waits for a press of its own", state: { playing: false, blocked: true } },
  { name: "A file, with nobody to name; a message", state: { ...file, message: "No more films in this folder." } },
  { name: "Everything at once", state: { frameIcon: true, brightness: 35, brightnessMode: "window" } },
  { name: "In its row", state: row },
  { name: "In its row, with what can be had of a film", state: { ...row, frameIcon: true, playing: false } },
  { name: "In its row, a player that people drive themselves", state: { ...row, partial: true, provider: "vimeo" } },
  { name: "Small window", state: { ...small, tagged: true } },
  {
    name: "Small window, a long title",
    state: { ...small, ...file, mediaTitle: "Letters from the dyke, read by the lamp" },
  },
  { name: "Small window, nothing plays yet", state: nothing, empty: true },
];

const choices = [
  ["youtube", "Lichtspiel"],
  ["soundcloud", "Klangraum"],
  ["directVideo", parameters.get("lang") === "de" ? "Videodateien" : "Video files"],
  ["hlsVideo", "HLS"],
  ["dashVideo", "DASH"],
].map(([value, label]) => ({ value: value!, label: label! }));

/**
 * Indexed by folder id and shared by all bars; the folder previews read from it.
 */
const stacks = makeSampleTree(false);
const locations = buildFolderLocations(stacks, parameters.get("lang") === "de" ? "Alle Ordner" : "All folders");

/** Shows eight bars as if sound were playing. */
const createVisualizerPresenter: CreateVisualizerPresenter = (bar, { labels }) => {
  const element = makeElement("button", "media-visualizer basic-tooltip");
  element.type = "button";
  element.ariaLabel = element.dataset["title"] = labels.bars;
  // Keeps each element with its level, so update() can restore the same shape after a pause, which
  // sets all eight to 0.
  const bars = [0.25, 0.5, 0.85, 0.62, 1, 0.7, 0.42, 0.2].map((level) => ({ level, bar: makeElement("i") }));
  element.append(...bars.map((each) => each.bar));
  bar.append(element);
  return {
    element,
    mode: "bars",
    update(visible, playing) {
      element.hidden = !visible;
      for (const each of bars) each.bar.style.setProperty("--level", String(playing ? each.level : 0));
    },
    prepare() {},
    present() {},
    destroy: () => element.remove(),
  };
};

/**
 * Each call has its own state, strip and controls in its closure, so the buttons of one bar can't
 * change another.
 */
function stand({ empty, name, state: own }: Sample, home: HTMLElement): void {
  // Later spreads win: the playing video is the base, then the sample's fields. Choices are added
  // only for the empty player.
  let state: MediaControlsState = { ...playingVideo, ...own, ...(empty ? { choices } : {}) };
  // Declared before it is assigned, because the actions that createMediaControls() receives
  // already refer to change(). A change that arrives before the assignment only updates the state.
  let controls: MediaControls | undefined;
  // Merges the changes into a new object and hands the controls the complete state, not just the
  // difference.
  const change = (changes: Partial<MediaControlsState>) => {
    state = { ...state, ...changes };
    controls?.update(state);
  };
  const strip = makeElement("div", "media-controls media-window-actions");
  // Returns a handler, so say("Close") in the objects below changes nothing until its button is
  // pressed.
  const say = (message: string) => () => change({ message });
  // The part that both kinds of player have in common; it is spread into the full actions and into
  // those of the empty player.
  const transport = {
    previous: say("Previous"),
    play: () => change({ playing: !state.playing, message: "" }),
    // A toggle: the first press shows the next track as on its way, the second sets changing back
    // to null.
    next: () => change({ changing: state.changing ? null : "next" }),
    closeWindow: say("Close"),
    openManager: say("Bookmarks"),
    providers: (providers: readonly string[]) => change({ providers }),
    providerChoices: () => choices,
    drag() {},
    error: (error: unknown) => change({ message: String(error) }),
  };
  const actions: MediaControlsActions = {
    ...transport,
    closeControls: say("Close"),
    pin: () => change({ pinned: !state.pinned }),
    video: () => change({ floating: !state.floating }),
    location: say("Location"),
    detach: say("Separate window"),
    fullscreen: say("Full screen"),
    frameIcon: say("Frame icon"),
    brightness: (brightness) => change({ brightness }),
    deleteTrack: ({ title }) => change({ message: `Deleted: ${title}` }),
    seek: (seconds) => change({ message: `${seconds} s` }),
    playbackMode(mode) {
      // The names of the menu and of the state differ: "folders" becomes "recursive" and
      // "thisFolder" becomes "folder". Other modes pass through unchanged.
      if (mode === "folders") change({ playbackMode: "recursive" });
      else change({ playbackMode: mode === "thisFolder" ? "folder" : mode });
    },
    loop: () => change({ loop: !state.loop }),
    searchOption() {},
    playbackFolders: () => ({
      getLocations: () => locations,
      openId: "42",
      // A folder without an entry in the sample tree has no preview, and gives null.
      previewFor: (folderId) => (stacks[folderId] ? { stacks, folderId, iconRenderer: { processIcon } } : null),
    }),
    pinFolder(id) {
      // The ids of locations are turned into strings before the comparison with the given id. A
      // missing or unknown id ends as null, which removes the pin.
      const found = locations.find((each) => String(each.id) === id);
      change({ folderPin: id && found ? { id, path: found.name } : null });
    },
    chooseTag: (tag) => change({ tag }),
    searchTag: (tag) => change({ message: `Search: ${tag}` }),
    toggleTag: () => change({ tagged: !state.tagged }),
    resetDrag() {},
  };
  const emptyActions: EmptyPlayerActions = { ...transport, empty: true };
  controls = createMediaControls(empty ? emptyActions : actions, strip, null, { createVisualizerPresenter });

  const place = makeElement("section", "place");
  const box = makeElement("div", "stand");
  place.append(makeElement("h2", "", name), box);
  home.append(place);
  // A small window gets the strip inside a floating surface within its box. The other bars leave
  // the placing of the strip to attach() below.
  if (state.compact) {
    box.classList.add("media-desktop-compact", "media-desktop-controls-only");
    const surface = makeElement("div", "media-surface media-floating floating media-active-session");
    surface.append(strip);
    box.append(surface);
  } else if (state.pinned) place.classList.add("wide");
  // Changes nothing, but gives the controls their first full state, so they are up to date before
  // attach() shows them without animation.
  change({});
  controls.attach(box, { animate: false });
}

/** Makes the page itself the small window. */
function becomeSmallWindow(): void {
  document.body.classList.add("media-desktop-compact", "media-desktop-controls-only");
  // Leaves the height where styles and scripts can read it: 240 becomes "240px" in the custom
  // property and "240" in the body's data attribute.
  const setMediaMenuHeight = async (height: number) => {
    document.documentElement.style.setProperty("--media-menu-space", `${height}px`);
    document.body.dataset["menuHeight"] = String(height);
    return true;
  };
  Object.assign(window, { dovenixDesktop: { setMediaMenuHeight, dragMediaWindow() {} } });
}

const home = makeElement("main");
home.id = "places";
document.body.append(home);
// Comes before the loop, so the bridge is on the window by the time the first bar is created.
if (parameters.has("compact")) becomeSmallWindow();
/**
 * A missing parameter gives 0 and a word gives NaN; both are falsy and show all samples. With
 * "?one=5", slice(4, 5) leaves just the file with a message, and a number past the end leaves an
 * empty page.
 */
const one = Number(parameters.get("one"));
for (const sample of one ? samples.slice(one - 1, one) : samples) stand(sample, home);
// Set last, so its presence tells that all the bars have been attached.
document.body.dataset["ready"] = "";
