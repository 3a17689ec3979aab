/**
 * The playback of one link, for as long as it plays or is shown: in its row, in the panel, or in a window of its own.
 * Every media row has a session; one of them is in the foreground and owns the page's player controls. When the track
 * changes, the next row is built and its session takes over.
 */
import type { StackRecord } from "../../../../shared/bookmarks/index.ts";
import type { WidgetConsentState } from "../../../../shared/protocol/index.ts";
import { reportCaughtError } from "../../../core/error-reports/index.ts";
import { isKeyboardFocusVisible } from "../../../core/focus/index.ts";
import { showSoftMessage } from "../../../core/notices/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import { focusLists } from "../../../lists/index.ts";
import { account, isPublicPage } from "../../../server/state/index.ts";
import {
  isMediaPlayerBlocked,
  onMediaPlayerBlockedChange,
  setPlayerUse,
  setSystemPlaybackState,
} from "../../embeds/index.ts";
import type {
  EmbedLoadState,
  EmbedMatch,
  MediaAttribution,
  MediaControlsActions,
  MediaItem,
  MediaRowOptions,
  MediaSessionOptions,
  PlayerController,
  PlayerReport,
  RowSession,
  WidgetLayout,
} from "../../types/index.ts";
import { createVisualizerPresenter } from "../../visualizers/index.ts";
import { createMediaControls, type MediaControls } from "../controls/index.ts";
import { findQueueItem, playbackRootFor, providerControlKind } from "../queue/index.ts";
import {
  type AccountGuard,
  currentAccountGuard,
  type KeySuffixedStorage,
  keySuffixedStorage,
  readPlaybackPreferences,
} from "../state/index.ts";
import {
  applyVideoBrightness,
  type BrightnessSurface,
  MediaPanel,
  MediaStage,
  readVideoBrightness,
  removeVideoBrightnessFilter,
  videoBrightnessSurface,
} from "../surface/index.ts";
import { barState, describeTreeData } from "./bar-state.ts";
import { describePin } from "./folder-pin.ts";
import { followFramePresses } from "./frame-presses.ts";
import { pageSessions } from "./page-sessions.ts";
import { sessionActions } from "./session-actions.ts";
import { SessionKeys } from "./session-keys.ts";
import { SessionPlayback, type SystemAction } from "./session-playback.ts";
import { SessionQueue } from "./session-queue.ts";
import { SessionTracks } from "./session-tracks.ts";
import { desktopBridge, isWindowMoving, SessionWindow } from "./session-window.ts";
import { continueQueue, findHandover, type Inheritance, takeOver } from "./take-over.ts";
import type { SessionModes, TrackHandover } from "./track-change.ts";

/** Smallest size of the floating player in pixels: what a service requires, or what is still usable */
const LEAST = { width: 240, height: 160 } as const;
const MIN_SIZES: Readonly<Record<string, { width: number; height: number }>> = {
  youtube: { width: 200, height: 200 },
  twitch: { width: 400, height: 300 },
};

let lastId = 0;

export class MediaSession implements RowSession {
  /** Starts at 1 in each page */
  readonly id = ++lastId;
  readonly host = makeElement("div", "media-surface");
  readonly item: MediaItem;
  readonly root: string;
  readonly viewRoot: string;
  readonly account = account.hash;
  /** The account's address */
  readonly scope = account.url();
  readonly view: AccountGuard | null = currentAccountGuard();
  readonly storage: KeySuffixedStorage | null;
  readonly provider: string;
  /** Its video must stay visible while it plays. */
  readonly requiredVideo: boolean;
  /** The page can't control this player: the user has to press play inside it. */
  readonly partial: boolean;
  readonly layout: WidgetLayout;
  /** What the bar's close button does, for other ways to close the player */
  readonly closeWindow: MediaControlsActions["closeWindow"];
  readonly queue: SessionQueue;
  readonly playback: SessionPlayback;
  readonly tracks: SessionTracks;
  readonly stage: MediaStage | null;
  readonly resuming: boolean;
  readonly handedOver: boolean;
  readonly autoplay: boolean;
  /** The media keys are registered under this id. Consecutive tracks share that of their first session. */
  readonly hardwareOwnerId: number;
  options: MediaSessionOptions;
  anchor: HTMLElement | undefined;
  pinned = false;
  /** The user wants the player to float. */
  wantsFloating = false;
  /** The user has closed a video that must stay visible. */
  videoDismissed: boolean;
  compact = false;
  staged = false;
  standalone = false;
  attribution: MediaAttribution | null = null;
  message = "";
  disposed = false;
  /** It has been in the foreground. */
  activated = false;
  /** The focus went into the player by the Tab key, so the user may have pressed play there. */
  isEntered = false;
  brightnessSurface: BrightnessSurface | null = null;
  readonly #isRowCurrent: () => boolean;
  readonly #consent: () => WidgetConsentState | null;
  readonly #onDispose: (returns: boolean) => void;
  readonly #ended = new AbortController();
  readonly #window: SessionWindow;
  readonly #keys: SessionKeys;
  readonly #panel: MediaPanel;
  readonly #bar: MediaControls;
  /** Where the bar is while it isn't pinned */
  #barPlace: HTMLElement | null = null;
  #showsFloating = false;
  /** The button in the previous track's bar that had the focus */
  #lostControl: string | undefined;
  /** What the previous track's session has passed on */
  #inherited: Inheritance | null = null;
  /** What the bar currently shows of the item and its folder */
  #shown = "";

  constructor(
    match: EmbedMatch,
    options: MediaSessionOptions,
    isCurrent: () => boolean,
    consent: () => WidgetConsentState | null,
    onDispose: (returns: boolean) => void,
  ) {
    const { initialQueue, resume, root, source, viewRoot } = options;
    this.#isRowCurrent = isCurrent;
    this.#consent = consent;
    this.#onDispose = onDispose;
    this.options = options;
    this.item = { ...source };
    this.root = root;
    this.viewRoot = viewRoot ?? root;
    this.storage = keySuffixedStorage(window, this.account);
    this.provider = match.provider;
    this.requiredVideo = match.provider === "youtube";
    this.partial = providerControlKind(match.provider) === "partial";
    this.resuming = Boolean(resume);
    this.videoDismissed = this.resuming;
    document.body.append(this.host);

    const skeleton = match.config.skeleton(match.id);
    const least = MIN_SIZES[match.provider];
    this.layout = { ...skeleton, minWidth: least?.width ?? 0, ...(least && { minHeight: least.height }) };
    this.queue = new SessionQueue(this, readPlaybackPreferences(window, this.account));
    this.playback = new SessionPlayback(this, resume);
    this.tracks = new SessionTracks(this);
    this.#window = new SessionWindow(this);
    this.#keys = new SessionKeys(this);

    const handover = findHandover(this);
    this.handedOver = handover !== null;
    this.hardwareOwnerId = handover?.hardwareOwnerId ?? this.id;
    this.autoplay = handover ? handover.play : options.autoplay === true;
    if (handover) {
      const { focusedControl, inline, modes } = handover;
      pageSessions.handover = null;
      continueQueue(this.queue, handover);
      this.#inherited = { inline, modes };
      this.#lostControl = focusedControl;
      this.wantsFloating = modes.floating;
    } else if (initialQueue) {
      const { folderPinId, results, shuffle } = initialQueue;
      if (results) this.queue.searchShuffle = shuffle && { results, list: shuffle };
      else this.queue.shuffle = shuffle;
      if (folderPinId) this.queue.pin = describePin(account.stack, root, folderPinId);
    }

    this.stage = this.#makeStage();
    this.#panel = new MediaPanel(this.host, {
      isCompact: () => this.compact,
      storage: this.storage,
      nativeOverlay: match.config.nativeOverlay?.() === true,
      minWidth: least?.width ?? LEAST.width,
      minHeight: least?.height ?? Math.min(LEAST.height, skeleton.height ?? LEAST.height),
      fixedHeight: skeleton.height,
      ratio: skeleton.ratio,
      onUnavailable: () => this.#onNoRoom(),
    });
    const actions = sessionActions(this);
    this.closeWindow = actions.closeWindow;
    this.#bar = createMediaControls(actions, this.#panel.windowActions, this.storage, {
      createVisualizerPresenter,
    });
    this.#follow();
    pageSessions.live.add(this);
    this.#begin(handover);
  }

  // ---------- State ----------

  get valid(): boolean {
    return !this.disposed && this.#isRowCurrent();
  }

  get isForeground(): boolean {
    return !this.disposed && pageSessions.current === this;
  }

  /** Whether it continues what the account last played, but hasn't started yet. */
  get resumable(): boolean {
    return this.resuming && !this.playback.hasPlayed && !this.disposed;
  }

  /** Whether the system, the tray and the media keys may control it */
  get isOffered(): boolean {
    return !isMediaPlayerBlocked() && (this.isForeground || (this.resumable && !pageSessions.current));
  }

  get attached(): boolean {
    const { background, isCurrent, resume } = this.options;
    return this.anchor?.isConnected === true && !resume && !background && isCurrent?.() !== false;
  }

  get retaining(): boolean {
    const { change, isRunning } = this.tracks;
    return !this.disposed && (this.pinned || this.playback.shouldContinue || isRunning || change !== null);
  }

  get floating(): boolean {
    const { compact, pinned, playback, requiredVideo, staged, videoDismissed } = this;
    const mustShow = compact || !videoDismissed || (playback.playing && !this.attached);
    return this.wantsFloating || staged || (pinned && requiredVideo && mustShow);
  }

  get showsTags(): boolean {
    return (this.pinned || this.compact) && !isPublicPage();
  }

  get modes(): SessionModes {
    const { loop, mode, providers } = this.queue;
    return { mode, loop, providers, pinned: this.pinned, floating: this.wantsFloating };
  }

  /** The button in its bar that has the keyboard focus */
  get focusedControl(): string | undefined {
    const focused = document.activeElement;
    if (!isKeyboardFocusVisible() || !this.#bar.element.contains(focused)) return undefined;
    return (focused as HTMLElement).dataset["control"];
  }

  consent(): WidgetConsentState | null {
    return this.#consent();
  }

  /** The current record of the bookmark; null if it was deleted or moved out of the queue's folder. */
  currentItem(): StackRecord | null {
    const { stack } = account;
    if (playbackRootFor(stack, this.viewRoot, this.item) !== this.root) return null;
    return findQueueItem(stack, this.root, this.item);
  }

  // ---------- The row ----------

  attach(anchor: HTMLElement, options: MediaRowOptions = this.options): void {
    if (this.disposed) return;
    if (anchor !== this.anchor) this.#barPlace = anchor.parentElement;
    this.anchor = anchor;
    const { root, source } = this.options;
    // A visible row replaces one that is waiting or plays in the background.
    this.options = { ...this.options, resume: null, background: false, ...options, source, root };
    anchor.classList.add("media-player-anchor");
    this.#panel.attach(anchor);
    this.update();
  }

  /**
   * Shows a player that the page can't control as a still picture while another one may be playing. The styles depend
   * on this class.
   */
  prepare(): void {
    const { current } = pageSessions;
    const isOther = current !== null && current !== this && (current.partial || current.playback.isOn);
    const waits = this.partial && !this.activated && (isOther || isMediaPlayerBlocked());
    this.host.classList.toggle("media-player-waits", waits);
  }

  setStartPlayback(start: (() => void) | null, immediate = false): void {
    this.playback.setStart(start, immediate);
    if (this.isForeground || this.resuming) this.update(false);
  }

  setController(controller: PlayerController | null): void {
    if (this.valid) this.playback.setController(controller);
  }

  onState(report: PlayerReport): void {
    this.playback.onState(report);
  }

  onWidgetState(state: EmbedLoadState): void {
    if (!this.valid) return;
    const isOver = state === "ready" || state === "error" || state === "unverified";
    if (!this.tracks.upcoming && (isOver || (this.partial && state === "loaded"))) this.tracks.change?.finish();
    // Seek first, so that the beginning isn't audible.
    if (state === "ready") this.playback.applySeek();
    if (state === "error") {
      // The place of the player shows the error itself.
      if (this.message && (this.attached || this.floating)) this.say("");
      this.playback.skip();
    } else if (state !== "loading" && this.partial && this.playback.attempt) this.showPressPlayHint();
  }

  onEnded(): void {
    if (this.playback.end() && this.queue.continuesAfterTrack) this.run(() => this.tracks.go(1, "play"));
  }

  systemAction(action: SystemAction): void {
    this.run(() => this.playback.act(action));
  }

  /** If the row has left the page while it plays, it continues in the panel. */
  onDetailsChange(): void {
    const { change, isRunning } = this.tracks;
    if (this.disposed || !this.playback.shouldContinue || !this.isForeground || isRunning || change || this.attached)
      return;
    if (!this.valid || !this.currentItem()) {
      this.dispose();
      return;
    }
    if (this.pinned && (!this.requiredVideo || this.#showsFloating)) return;
    this.pinned = true;
    this.update();
  }

  // ---------- In the foreground ----------

  /** Makes this the session that plays on this page. Does nothing while another window is playing. */
  activate(animate = !this.handedOver): void {
    if (!this.valid || isMediaPlayerBlocked()) return;
    if (!this.isForeground) takeOver(this, this.#inherited);
    for (const other of pageSessions.live) if (other !== this && other.isEntered) other.dispose(true);
    desktopBridge()?.setMediaActive?.(true, this.scope);
    this.host.classList.add("media-active-session");
    this.activated = true;
    this.prepare();
    this.#keys.claimSystem();
    this.#keys.bind();
    this.playback.register();
    this.update(animate);
  }

  /**
   * Another window owns the playback. Asks it to play this track. If it isn't visible, it gives up the playback
   * instead, and the track plays here.
   */
  async askOwner(): Promise<void> {
    const source = { scope: this.scope, stackId: String(this.item.stack_id) };
    const isTaken = await desktopBridge()?.requestMediaTrack?.(source);
    if (isTaken) return;
    if (isMediaPlayerBlocked())
      showSoftMessage(lang("[[Another window is playing. Stop playback there first. =mcelse]]"));
    else await this.playback.act("play");
  }

  // ---------- Display ----------

  /** Updates the bar, the page and the desktop application. Call it after every change. */
  update(animate = true, eyeToggle = false): void {
    if (this.disposed) return;
    const isBlocked = isMediaPlayerBlocked();
    for (const session of pageSessions.live) session.prepare();
    const moves = animate && !isWindowMoving();
    const { compact, floating, host, pinned, playback, staged, tracks } = this;
    this.#showsFloating = floating;
    this.#bar.element.hidden = isBlocked;
    this.#window.tell(floating, moves);
    setPlayerUse(this, playback.isInUse);
    if (this.isForeground) setSystemPlaybackState(this, playback.playRequested);
    host.classList.toggle("media-track-changing", tracks.change !== null);

    const record = this.currentItem();
    this.#shown = describeTreeData(this, record);
    this.#bar.update(barState(this, record, floating, this.#applyBrightness(floating)));
    const place = pinned ? document.body : this.#barPlace;
    if (place) this.#bar.attach(place, { animate: moves });
    this.#returnFocus();
    this.#panel.retain(pinned || playback.shouldContinue || tracks.change !== null);
    const isAttached = pinned && !compact && !staged && !tracks.isShown && !isBlocked && !isWindowMoving();
    this.#panel.pin(floating || tracks.isShown || compact, { attached: isAttached, animate: moves, eyeToggle });
    if (floating || this.attached) playback.load();
  }

  /** Called after a change of tracks: the session continues if it is visible, and ends otherwise. */
  settle(): void {
    if (this.disposed) return;
    if (this.pinned || this.anchor?.isConnected !== false) this.update(false);
    else this.dispose();
  }

  /** Shows a message in the bar until something plays. */
  say(message: string): void {
    this.message = message;
    this.update(false);
  }

  showPressPlayHint(): void {
    this.say(lang("[[The player is waiting: press play in the player itself. =mcwait]]"));
  }

  /** Reports that something the user wanted has failed. */
  fail(error: unknown): void {
    if (!this.tracks.upcoming) this.tracks.change?.finish();
    console.error("[media center] Playback could not continue.", error);
    if (!this.disposed) this.say(lang("[[Playback could not continue. Please try again. =mc0014]]"));
  }

  /** Reports that the player has failed. If its place is visible, the error is shown there instead. */
  error(error: unknown): void {
    if (!this.attached && !this.floating) {
      this.fail(error);
      return;
    }
    if (!this.tracks.upcoming) this.tracks.change?.finish();
    console.error("[media center] The player has failed.", error);
  }

  /** Runs an action and reports its failure, now or later. */
  run(action: () => unknown): void {
    void (async () => action())().catch((error: unknown) => this.fail(error));
  }

  toggleFullscreen(): void {
    if (!this.stage || !this.valid || isMediaPlayerBlocked()) return;
    if (!this.staged) {
      this.pinned = this.wantsFloating = true;
      this.activate(false);
    }
    desktopBridge()?.setMediaFullscreen?.(!this.staged);
  }

  /** Returns the keyboard focus to the same button as in the previous session, unless it is elsewhere by now. */
  #returnFocus(): void {
    const name = this.#lostControl;
    const button = name ? this.#bar.element.querySelector<HTMLElement>(`[data-control="${name}"]`) : null;
    if (!button?.checkVisibility()) return;
    this.#lostControl = undefined;
    if (document.activeElement === document.body) q(button).smartFocus({ preventScroll: true });
  }

  /** Applies the brightness for the current place of the video. Returns null where it can't be changed. */
  #applyBrightness(floating: boolean): number | null {
    const { compact, host, layout, pinned, requiredVideo, staged, storage } = this;
    const surface = videoBrightnessSurface({
      video: layout.shape === "video",
      staged,
      compact,
      widgetVisible: floating || requiredVideo,
      pinned,
      floating,
    });
    this.brightnessSurface = surface;
    const brightness = surface && readVideoBrightness(storage, surface);
    applyVideoBrightness(host, brightness ?? 0);
    return brightness;
  }

  // ---------- Start ----------

  #makeStage(): MediaStage | null {
    if (!desktopBridge()?.setMediaFullscreen) return null;
    return new MediaStage({
      layout: this.layout,
      storage: this.storage,
      onExit: () => desktopBridge()?.setMediaFullscreen?.(false),
      onVisual: (box, animate) => this.#bar.presentVisualizer(box, animate),
      onPrepare: () => this.#bar.prepareVisualizer(),
      onChange: () => this.update(false),
    });
  }

  #begin(handover: TrackHandover | null): void {
    const { initialQueue } = this.options;
    const { playback, tracks } = this;
    if (initialQueue) {
      playback.pendingSeek = 0;
      this.wantsFloating = this.partial;
      this.activate(false);
      if (!this.partial) playback.watchStart();
      tracks.begin(initialQueue.button);
    } else if (handover) {
      playback.pendingSeek = 0;
      this.activate(false);
      const { byHand, change, inline, play } = handover;
      tracks.adopt(change, inline);
      if (!play) return;
      tracks.begin(change?.button ?? "play");
      playback.watchStart({ byHand });
      // The user has to see the player to press play in it.
      if (this.partial && !inline) this.wantsFloating = true;
    } else if (this.resuming) {
      if (this.isOffered) this.#keys.claimSystem();
      this.pinned = true;
      this.#keys.bind();
      playback.register();
      this.update(false);
    }
  }

  // ---------- Events ----------

  #follow(): void {
    const { signal } = this.#ended;
    this.#window.follow();
    if (this.partial) followFramePresses(this, signal);
    signal.addEventListener(
      "abort",
      onMediaPlayerBlockedChange(() => this.#onOwnerChange()),
      { once: true },
    );
    window.addEventListener("dovenix-bookmark-tree-change", () => this.#onTreeChange(), { signal });
    window.addEventListener("dovenix-media-results-change", () => this.#onResultsChange(), { signal });
    window.addEventListener("dovenix-search-mode-change", () => this.#onSearch(), { signal });
    document.body.addEventListener(
      "dovenix-details-field-change",
      ({ detail }) => {
        if (this.pinned && detail.field === "tags") this.update(false);
      },
      { signal },
    );
  }

  #onTreeChange(): void {
    const record = this.valid ? this.currentItem() : null;
    // Most changes affect neither the current nor the next track.
    if (!record || !this.tracks.isChangeValid) this.tracks.cancel();
    if (!record) this.dispose();
    else if (describeTreeData(this, record) !== this.#shown) this.update(false);
  }

  #onResultsChange(): void {
    this.queue.searchShuffle = null;
    if (this.valid && this.tracks.isRunning) this.tracks.cancel();
    this.update(false);
  }

  /** A search hides the lists. What plays there continues in the panel, where it can be seen and paused. */
  #onSearch(): void {
    const isHidden = this.anchor?.checkVisibility({ visibilityProperty: true }) === false;
    if (!isHidden || !this.isForeground || !this.playback.shouldContinue) return;
    this.pinned = true;
    this.videoDismissed = false;
    this.update();
  }

  /** Another window has started or stopped playing. */
  #onOwnerChange(): void {
    const { playback } = this;
    if (isMediaPlayerBlocked()) {
      if (this.resumable) {
        this.dispose();
        return;
      }
      // The page can't pause this player, only remove it.
      if (this.isEntered || (this.partial && this.activated)) {
        this.endInRow();
        return;
      }
      this.#keys.releaseSystem();
      playback.rest();
      this.pinned = this.wantsFloating = false;
    } else if (this.isOffered) this.#keys.claimSystem();
    this.update(false);
  }

  #onNoRoom(): void {
    const { playback } = this;
    playback.request(null);
    void playback.player?.pause();
    this.message = lang("[[This window is too small for the player. =mcroom]]");
    this.wantsFloating = false;
    this.tracks.isShown = false;
    if (this.compact || this.anchor?.isConnected === false) {
      this.dispose();
      return;
    }
    this.pinned = false;
    this.update();
  }

  // ---------- End ----------

  /**
   * The user has closed the player, or another window is playing. If the details are still open, they show it again,
   * stopped.
   */
  endInRow(): void {
    this.dispose(false, false, true);
  }

  /**
   * `kept`: another session continues in its place. `keepsKeys`: it keeps the media keys. `returns`: the row may create
   * a new session.
   */
  dispose(kept = false, keepsKeys = false, returns = kept): void {
    if (this.disposed) return;
    const wasForeground = this.isForeground;
    const hadFocus = !kept && this.focusedControl !== undefined;
    const { playback } = this;
    playback.endAttempt();
    if (wasForeground && playback.playing && !kept) {
      playback.playing = false;
      playback.report("pause");
    }
    this.disposed = true;
    setPlayerUse(this, false);
    this.tracks.dispose();
    removeVideoBrightnessFilter(this.host);
    playback.unregister();
    if (wasForeground) pageSessions.current = null;
    this.#window.dispose(kept, keepsKeys, wasForeground);
    this.stage?.destroy();
    pageSessions.live.delete(this);
    for (const session of pageSessions.live) session.prepare();
    this.#keys.dispose();
    this.#ended.abort();
    this.#bar.destroy();
    this.#panel.destroy();
    try {
      this.#onDispose(returns);
    } catch (error) {
      reportCaughtError(error);
    }
    if (hadFocus) focusLists();
  }
}
