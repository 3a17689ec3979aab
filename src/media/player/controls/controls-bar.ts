/**
 * The bar of buttons that every player has. Its owner, a media session or the empty player, passes the current state to
 * `update`; every click calls one of its actions.
 */
import "./controls-bar.css";
import { isMotionReduced } from "../../../core/preferences/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type {
  CreateVisualizerPresenter,
  DeletableTrack,
  EmptyPlayerActions,
  MediaControlsActions,
  MediaControlsState,
  PlayerStorage,
} from "../../types/index.ts";
import { seekStepFor } from "../surface/index.ts";
import { createBarLayout, keepFocus } from "./bar-layout.ts";
import { createBrightnessPopover } from "./brightness-popover.ts";
import { type ControlName, controlButtons, setControlLabel, setPressed } from "./control-buttons.ts";
import { setControlIcon } from "./control-icons.ts";
import { createCreditLine } from "./credit-line.ts";
import { createDeleteConfirmation } from "./delete-confirmation.ts";
import { createMainMenu } from "./main-menu.ts";
import { showMediaKeyTip } from "./media-key-tip.ts";
import { isKeyClick } from "./menu-line.ts";
import { createOverflowMenu } from "./overflow-menu.ts";
import { createPlaybackHelp } from "./playback-help.ts";
import { createTagMenu } from "./tag-menu.ts";

export interface MediaControls {
  /** The bar. Its owner may hide it or make it inert; everything else happens here. */
  readonly element: HTMLElement;
  /** Shows a new state. Call it after every change, and before `attach`. */
  update(state: MediaControlsState): void;
  /** Remembers the position of the visualizer before the stage moves it. */
  prepareVisualizer(): void;
  /** Shows the visualizer in a box of the stage, or with null in the bar again. */
  presentVisualizer(target: HTMLElement | null, animate?: boolean): void;
  /** Moves the bar into another element. */
  attach(target: HTMLElement, options?: { animate?: boolean }): void;
  destroy(): void;
}

export interface MediaControlsHooks {
  /** Without it, there is no visualizer and no stage button for it. */
  createVisualizerPresenter?: CreateVisualizerPresenter | undefined;
}

const ROLE = "toolbar";
const ATTACH_TIME = 180;
/** These open a menu of their own, so "more" stays open. */
const OPENERS: readonly ControlName[] = ["tag", "continuous", "brightness"];

/**
 * Creates a bar that isn't attached yet. `windowActions` is an element over the video that belongs to the owner; it
 * receives the buttons that concern the window. `storage` keeps the chosen visualizer.
 */
export function createMediaControls(
  actions: MediaControlsActions | EmptyPlayerActions,
  windowActions: HTMLElement | null = null,
  storage: PlayerStorage | null = null,
  { createVisualizerPresenter }: MediaControlsHooks = {},
): MediaControls {
  const isEmpty = actions.empty === true;
  /** The empty player has fewer actions; the buttons of the others are disabled there. */
  const does: Partial<MediaControlsActions> = isEmpty
    ? { ...actions, empty: false }
    : (actions as MediaControlsActions);
  const report = (error: unknown) => actions.error(error);
  const run = async (action: () => unknown) => {
    try {
      await action();
    } catch (error) {
      report(error);
    }
  };

  const playerLabel = lang("[[Player =mcplr1]]");
  const bar = makeElement("div", "media-controls floating");
  for (const element of [bar, windowActions]) {
    if (!element) continue;
    element.role = ROLE;
    element.ariaLabel = playerLabel;
  }
  const creditActions = windowActions && makeElement("div", "media-credit-actions");
  if (creditActions) creditActions.hidden = true;
  const credit = createCreditLine(bar, {
    actions: creditActions,
    label: lang("[[Open Dovenix =nthome]]"),
    openManager: does.openManager,
    openLocation: does.location,
    drag: does.drag,
    resetDrag: does.resetDrag,
    error: report,
  });
  const visualizer = createVisualizerPresenter?.(bar, {
    storage,
    labels: {
      off: lang("[[Visualizer off =mc0031]]"),
      bars: lang("[[Visualizer: bars =mcvis1]]"),
      line: lang("[[Visualizer: spectrum line =mc0034]]"),
      life: lang("[[Visualizer: life =mcvis2]]"),
      orbs: lang("[[Visualizer: orbs =mcvis3]]"),
    },
  });
  if (visualizer) q(visualizer.element).captureFocus();

  // ---------- Buttons ----------

  const { add, buttons } = controlButtons(bar, report);
  const blockedText = lang("[[The player is waiting: press play in the player itself. =mcwait]]");
  let blocked = false;
  let compact = false;
  let staged = false;
  let requiredVideo = false;
  let track: DeletableTrack | null = null;
  let brightnessMode: string | null = null;

  const previous = add("previous", lang("[[Previous =mcprev]]"), (event) => actions.previous(event));
  const play = add("play", lang("[[Play =mc0003]]"), (event) => {
    // The second click of a double click would stop the track again.
    if (event.detail === 2) return;
    if (blocked) help.open(blockedText);
    else return actions.play(event);
  });
  const help = createPlaybackHelp(bar, play);
  const next = add("next", lang("[[Next =mc0004]]"), (event) => actions.next(event));

  const closeMenus = () => {
    mainMenu.close();
    help.close();
  };
  const closeAll = () => {
    closeMenus();
    brightness.close();
  };
  const closeEverything = () => {
    closeAll();
    confirmation.close();
    tagMenu.close();
    overflow.close();
  };
  /** Buttons that lead elsewhere close all menus. */
  const leading = (action: () => unknown) => () => {
    closeMenus();
    return action();
  };

  const location = add(
    "location",
    lang("[[Open location =mcloc1]]"),
    leading(() => does.location!()),
  );
  const tag = add("tag", lang("[[Tag =mctag1]]"), (event) => tagMenu.tap(event));
  tag.hidden = true;
  const tagMenu = createTagMenu(bar, tag, { ...does, error: report });
  const continuous = add("continuous", lang("[[Play order =mcorder2]]"), (event) => {
    mainMenu.toggle(isKeyClick(event));
  });
  const mainMenu = createMainMenu(bar, continuous, {
    actions: does,
    isEmpty,
    setMode: (mode) => run(() => does.playbackMode?.(mode)),
    choices: () => does.providerChoices?.() ?? [],
    selectProviders: (filter) => run(() => does.providers?.(filter)),
  });
  const options = add("options", lang("[[Pin controls =mc0008]]"), async () => {
    closeMenus();
    overflow.close();
    await (requiredVideo ? does.video!() : does.pin!());
    await showMediaKeyTip(
      () => bar.isConnected && bar.classList.contains("pinned"),
      () => void q(next).smartFocus(),
    );
  });
  setControlIcon(options, "pin");
  const video = add(
    "video",
    lang("[[Show video =mcvid1]]"),
    leading(() => does.video!()),
  );
  const deleteLabel = lang("[[Delete =lstdel]]");
  const deleteTrack = add("deleteTrack", deleteLabel, () => {
    overflow.close();
    tagMenu.close();
    if (track) confirmation.open(track);
  });
  deleteTrack.hidden = true;
  const confirmation = createDeleteConfirmation(bar, {
    label: deleteLabel,
    remove: (each) => does.deleteTrack!(each),
    error: report,
    returnTo: () => (deleteTrack.checkVisibility() ? deleteTrack : more),
  });
  const detach =
    does.detach || isEmpty
      ? add(
          "detach",
          lang("[[Separate window =mcwin1]]"),
          leading(() => does.detach!()),
        )
      : null;
  const fullscreen =
    does.fullscreen || isEmpty
      ? add("fullscreen", lang("[[Fullscreen =mc0040]]"), (event) => {
          closeMenus();
          // After a click, the next Space should pause the video, not press this button again.
          if (!isKeyClick(event)) q(play).smartFocus({ preventScroll: true });
          return does.fullscreen!();
        })
      : null;
  const stageVisualizer =
    visualizer && does.stageVisualizer
      ? add("stageVisualizer", lang("[[Show visualizer above widget =mc0052]]"), () => {
          closeAll();
          return does.stageVisualizer!();
        })
      : null;
  const stageVisualizerFull =
    stageVisualizer && does.stageVisualizerFull
      ? add("stageVisualizerFull", lang("[[Full-window visualizer =mcvis5]]"), () => does.stageVisualizerFull!())
      : null;
  if (stageVisualizer) stageVisualizer.hidden = true;
  if (stageVisualizerFull) {
    setControlIcon(stageVisualizerFull, "fullscreen");
    stageVisualizerFull.classList.add("media-stage-visual-toggle");
    stageVisualizerFull.remove();
  }
  const frameIcon = add("frameIcon", lang("[[Set frame icon =mc0050]]"), () => {
    closeAll();
    return does.frameIcon?.();
  });
  const brightnessLabel = lang("[[Brightness =mc0048]]");
  const brightnessButton = add("brightness", brightnessLabel, (event) => {
    closeMenus();
    brightness.toggle(isKeyClick(event));
  });
  frameIcon.hidden = brightnessButton.hidden = true;
  const brightness = createBrightnessPopover(bar, brightnessButton, {
    change: (value, commit) => void run(() => does.brightness?.(value, commit)),
    labels: { title: brightnessLabel, reset: lang("[[Reset =mcrst1]]") },
  });

  const more = add("more", lang("[[More =mcmore]]"), (event) => overflow.toggle(isKeyClick(event)));
  more.ariaHasPopup = "true";
  more.ariaExpanded = "false";
  more.hidden = true;
  const overflow = createOverflowMenu(more, ROLE, {
    beforeOpen: closeAll,
    onClose() {
      tagMenu.close();
      mainMenu.close();
      brightness.close();
    },
  });
  overflow.element.addEventListener("click", ({ target }) => {
    const name = (target as Element).closest<HTMLElement>(".media-control")?.dataset["control"] as ControlName;
    if (name && !OPENERS.includes(name)) overflow.close();
  });

  let closeWindow: HTMLButtonElement | null = null;
  let closePip: HTMLButtonElement | null = null;
  if (windowActions) {
    const closeLabel = lang("[[Close player =mccls1]]");
    closeWindow = add("closeWindow", closeLabel, () =>
      compact || isEmpty ? actions.closeWindow() : does.closeControls!(),
    );
    closePip = add("closePip", closeLabel, () => actions.closeWindow());
    closePip.hidden = true;
    windowActions.append(closeWindow, closePip);
  }

  const status = makeElement("span", "media-control-status");
  status.role = "status";
  bar.append(status);

  const ended = new AbortController();
  const followArrow = (event: KeyboardEvent) => {
    const step = does.seek ? seekStepFor(event) : 0;
    if (!step) return;
    event.preventDefault();
    void run(() => does.seek!(step));
  };
  for (const element of [bar, overflow.element, windowActions]) {
    element?.addEventListener("keydown", followArrow, { signal: ended.signal });
  }

  const layout = createBarLayout(bar, buttons, overflow);

  // ---------- State ----------

  /** Buttons that concern the window are placed over the video, or at the end of a pinned bar. */
  function placeWindowButtons({ floating, pinned }: MediaControlsState, mode: string | null): void {
    if (!windowActions || !creditActions || !closeWindow || !closePip) return;
    const isDocked = pinned && !compact;
    const isWindowBar = compact || (pinned && floating);
    creditActions.hidden = !isDocked;
    windowActions.hidden = !isWindowBar;
    const hadFocus = document.activeElement === closePip;
    closePip.hidden = !(isDocked && floating);

    const target = isDocked ? creditActions : windowActions;
    const movable = [detach, video, fullscreen].filter((button) => button !== null);
    const inWindow = [closeWindow, ...(isDocked || isWindowBar ? movable : [])];
    const isPip = mode === "pip";
    const inBar = [video, deleteTrack, detach, fullscreen, stageVisualizer, frameIcon, isPip ? null : brightnessButton]
      .filter((button) => button !== null)
      .filter((button) => !inWindow.includes(button));
    const isPlaced =
      inWindow.every(({ parentElement }) => parentElement === target) &&
      inBar.every(layout.holds) &&
      (!isPip || brightnessButton.parentElement === windowActions);
    if (!isPlaced) {
      layout.rearrange(() => {
        target.append(...inWindow);
        if (isPip) windowActions.append(brightnessButton);
        more.before(...inBar);
      });
    }
    if (hadFocus && closePip.hidden) q(closeWindow).smartFocus();
  }

  function showTransport(state: MediaControlsState): void {
    const { changing, partial } = state;
    // Players that the page can't control don't report this.
    const isPlaying = !partial && (state.playRequested ?? state.playing);
    const wasBlocked = blocked;
    blocked = state.blocked === true && !state.playing;
    play.dataset["unavailable"] = String(blocked || (isEmpty && !state.canPlay));
    for (const [name, button] of [
      ["previous", previous],
      ["play", play],
      ["next", next],
    ] as const) {
      const isBusy = changing === name;
      button.ariaBusy = String(isBusy);
      button.classList.toggle("is-busy", isBusy);
      const icon = name === "play" && isPlaying ? "pause" : name;
      setControlIcon(button, isBusy ? "loading" : icon);
      button.disabled = isEmpty && !state.canPlay;
    }
    const playLabel = isPlaying ? lang("[[Pause =mc0013]]") : lang("[[Play =mc0003]]");
    const label = partial ? lang("[[Play in the player =mcpart]]") : playLabel;
    setControlLabel(play, label, blocked ? blockedText : label);
    if (!blocked) help.close();
    else if (!wasBlocked) {
      mainMenu.close();
      help.open(blockedText);
    }
  }

  function showVideoButton({ floating, pinned, sound, staged }: MediaControlsState): void {
    const isFixed = pinned && requiredVideo && floating;
    setPressed(video, floating);
    video.disabled = isFixed || isEmpty;
    video.hidden = staged || (requiredVideo && !pinned && !compact);
    setControlIcon(video, floating ? "hideWidget" : "video");
    const show = sound ? lang("[[Show player =mcvid3]]") : lang("[[Show video =mcvid1]]");
    const hide = sound ? lang("[[Hide player =mcvid4]]") : lang("[[Hide video =mcvid2]]");
    setControlLabel(video, isFixed ? lang("[[This player must remain visible =mc0028]]") : floating ? hide : show);
  }

  function showWindowButtons({ staged }: MediaControlsState): void {
    if (fullscreen) {
      setControlLabel(fullscreen, staged ? lang("[[Exit full screen =mcfull]]") : lang("[[Fullscreen =mc0040]]"));
      setPressed(fullscreen, staged);
      setControlIcon(fullscreen, staged ? "exitFullscreen" : "fullscreen");
      fullscreen.disabled = isEmpty;
    }
    if (detach) {
      const isDetached = compact && !isEmpty;
      detach.hidden = staged;
      setControlLabel(detach, compact ? lang("[[Back to the list =mcwin2]]") : lang("[[Separate window =mcwin1]]"));
      setPressed(detach, isDetached);
      detach.disabled = isEmpty;
    }
  }

  /**
   * Shows the pin and the link to the folder. They are only needed once the player has left its row. `hadFocus`: the
   * pin or the button for closing had the focus, and both disappear when the player returns.
   */
  function showPin({ pinned }: MediaControlsState, hadFocus: boolean): void {
    const isAway = pinned || compact;
    location.hidden = options.hidden = !isAway;
    location.disabled = options.disabled = isEmpty;
    setPressed(options, pinned);
    if (!hadFocus || isAway) return;
    const ways = compact ? [detach, location] : [video, detach, location];
    q(ways.find((button) => button && !button.disabled && button.checkVisibility()) ?? play).smartFocus();
  }

  function showStageVisualizer({ pinned, staged, stageVisual, stageVisualAvailable }: MediaControlsState): void {
    if (!stageVisualizer) return;
    const isShown = staged && stageVisualAvailable && pinned;
    const isActive = isShown && stageVisual !== "off";
    stageVisualizer.hidden = !isShown;
    const offer = lang("[[Show visualizer above widget =mc0052]]");
    setControlLabel(stageVisualizer, isActive ? lang("[[Hide visualizer =mcvis4]]") : offer);
    setPressed(stageVisualizer, isActive);
    if (!stageVisualizerFull) return;
    const isFull = stageVisual === "full";
    const fullOffer = lang("[[Full-window visualizer =mcvis5]]");
    setControlLabel(stageVisualizerFull, isFull ? lang("[[Visualizer above the player =mcvis6]]") : fullOffer);
    stageVisualizerFull.ariaPressed = String(isFull);
    setControlIcon(stageVisualizerFull, isFull ? "exitFullscreen" : "fullscreen");
  }

  function showBrightness({ brightness: value }: MediaControlsState, mode: string | null): void {
    const isShown = value !== null && Number.isFinite(value);
    if (!isShown || mode !== brightnessMode) brightness.close();
    brightnessMode = isShown ? mode : null;
    brightnessButton.hidden = !isShown;
    if (isShown) brightness.update(value);
  }

  /** Where the bar was before it was pinned. Once the state changes, the styles place it elsewhere immediately. */
  let startBox: DOMRect | null = null;
  let attaching: Animation | null = null;

  return {
    element: bar,
    update(state) {
      const { activated, folderId, mediaUrl, partial, pinned, playing } = state;
      // The window has changed its shape, so open menus are out of place.
      if (compact !== state.compact || staged !== state.staged) closeEverything();
      const { activeElement } = document;
      const hadFocus = activeElement === options || activeElement === closeWindow;
      compact = state.compact;
      staged = state.staged;
      requiredVideo = state.requiredVideo;
      tagMenu.update(state.tag, state.tagged, state.tagDisabled || isEmpty);
      track = state.deletableTrack;
      confirmation.update(track);
      deleteTrack.hidden = !state.tag && !isEmpty;
      deleteTrack.disabled = !track;
      if (bar.isConnected && bar.classList.contains("pinned") !== pinned) startBox = bar.getBoundingClientRect();
      bar.classList.toggle("pinned", pinned);
      // In its row, the bar has the background of the row.
      bar.classList.toggle("floating", pinned || compact);
      if (folderId) bar.dataset["folderId"] = folderId;
      else delete bar.dataset["folderId"];
      credit.update({ ...state, empty: isEmpty });
      // The new place must be visible by now, or a focused button would lose the focus.
      placeWindowButtons(state, state.brightnessMode);
      visualizer?.update(pinned, partial ? activated : playing, mediaUrl);
      showTransport(state);
      showVideoButton(state);
      showWindowButtons(state);
      continuous.disabled = isEmpty ? !state.choices : partial;
      const { folderPin, loop, playbackMode, providers, searchPlayback } = state;
      mainMenu.update({ folderPin, loop, playbackMode, providers, searchPlayback });
      showPin(state, hadFocus);
      showStageVisualizer(state);
      frameIcon.hidden = !state.frameIcon;
      showBrightness(state, state.brightnessMode);
      // Screen readers would read an unchanged text again.
      if (status.textContent !== (state.message ?? "")) status.textContent = state.message ?? "";
      layout.schedule();
    },
    prepareVisualizer: () => visualizer?.prepare(),
    presentVisualizer(target, animate = false) {
      visualizer?.present(target, { animate });
      if (!stageVisualizerFull) return;
      if (!target) stageVisualizerFull.remove();
      else if (stageVisualizerFull.parentElement !== target) target.append(stageVisualizerFull);
    },
    attach(target, { animate = true } = {}) {
      if (!animate) attaching?.cancel();
      if (bar.parentElement === target) return;
      closeEverything();
      const from = startBox ?? (bar.isConnected ? bar.getBoundingClientRect() : null);
      startBox = null;
      keepFocus(() => target.append(bar));
      layout.schedule();
      if (!animate || !from?.width || isMotionReduced()) return;
      attaching?.cancel();
      const to = bar.getBoundingClientRect();
      const { transform } = getComputedStyle(bar);
      const own = transform === "none" ? "" : ` ${transform}`;
      const start = `translate(${from.left - to.left}px, ${from.top - to.top}px)${own}`;
      attaching = bar.animate([{ transform: start }, { transform }], { duration: ATTACH_TIME, easing: "ease-out" });
    },
    destroy() {
      ended.abort();
      confirmation.close();
      tagMenu.close();
      layout.destroy();
      overflow.destroy();
      credit.destroy();
      visualizer?.destroy();
      closeAll();
      attaching?.cancel();
      for (const button of buttons.values()) button.remove();
      bar.remove();
    },
  };
}
