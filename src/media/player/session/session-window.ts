/**
 * The communication between a session and the desktop application: what is playing here, whether it is visible, and the
 * current shape of this window. Does nothing in a browser.
 */
import type { DovenixDesktop, Unsubscribe } from "../../../../shared/desktop/index.ts";
import { isMediaPlayerBlocked } from "../../embeds/index.ts";
import { mediaSlideController, settleStage, WIDGET_HIDDEN } from "../surface/index.ts";
import type { MediaSession } from "./media-session.ts";

const COMPACT = "media-desktop-compact";
const HOVERED = "media-desktop-hover";
/**
 * Besides styling the page, this class is the record of the window's last shape: #showWidget reads
 * it to tell whether only the bar was showing before.
 */
const CONTROLS_ONLY = "media-desktop-controls-only";
/** A class of the body while the window changes its shape */
const TRANSITION = "media-window-transition";

export const isWindowMoving = () => document.body.classList.contains(TRANSITION);

/** Any member may be missing, in which case that feature isn't offered. */
export const desktopBridge = (): Partial<DovenixDesktop> | undefined => globalThis.dovenixDesktop;

export class SessionWindow {
  readonly #session: MediaSession;
  /**
   * Filled by follow() and emptied by dispose().
   */
  readonly #ends: Unsubscribe[] = [];
  /** The last reported values, as text */
  readonly #told = new Map([
    ["tray", "false"],
    ["keys", "false"],
  ]);

  constructor(session: MediaSession) {
    this.#session = session;
    // The tray shows the previous session until this one reports its state. If the page can't control the player, all
    // it reports is that there is nothing to show.
    if (!session.partial) this.#told.set("playback", "null");
  }

  /** Follows the window's shape, and requests of the tray, media keys and other windows. */
  follow(): void {
    const session = this.#session;
    const desktop = desktopBridge();
    // Whether the session is in the foreground is checked when an event arrives, not when the
    // listener is added, because it can change in between.
    const ifForeground = (follow: (on: boolean) => void) => (on: boolean) => {
      if (session.isForeground) follow(on);
    };
    const ends = [
      desktop?.onMediaCompact?.(ifForeground((on) => this.#setCompact(on))),
      desktop?.onMediaStage?.(ifForeground((on) => this.#setStaged(on))),
      desktop?.onMediaStandalone?.((on) => {
        // Stored even in the background, so the value is right once this session comes to the
        // foreground.
        session.standalone = on;
        if (session.isForeground) session.update(false);
      }),
      desktop?.onMediaHover?.(ifForeground((on) => document.body.classList.toggle(HOVERED, session.compact && on))),
      desktop?.onMediaToggle?.((command) => session.run(() => this.#handleCommand(command))),
      desktop?.onMediaTrackRequest?.((request) => session.run(() => session.tracks.playItem(request))),
    ];
    // A missing bridge or member yields undefined instead of a function to unsubscribe.
    this.#ends.push(...ends.filter((end) => end !== undefined));
  }

  /** Reports what has changed since the last call. */
  tell(floating: boolean, animate: boolean): void {
    // The source, the widget and the playback state belong to the foreground session alone. The
    // tray and the media keys are also reported from the background.
    const session = this.#session;
    const desktop = desktopBridge();
    if (!desktop) return;
    const { compact, hardwareOwnerId, id, isForeground, item, partial, playback, requiredVideo, scope } = session;
    if (isForeground) {
      const isShown = floating || (compact && requiredVideo);
      const source = isShown ? { scope, stackId: String(item.stack_id) } : null;
      this.#ifNew("source", source, () => desktop.setMediaSource?.(source));
      this.#showWidget(floating, animate);
    }
    const isOffered = session.isOffered;
    this.#ifNew("tray", isOffered, () => desktop.setTrayPlayer?.(id, isOffered));
    const hasKeys = session.pinned && isOffered;
    this.#ifNew("keys", hasKeys, () => desktop.setPinnedMediaKeys?.(hardwareOwnerId, hasKeys, !partial));
    if (!isForeground) return;
    // During a track change, the upcoming track's play state counts, so the report doesn't follow
    // the old player as it stops. A blocked player can still be toggled while it plays.
    const report =
      playback.hasBegun && (playback.canToggle || playback.shouldContinue)
        ? {
            sessionId: id,
            playing: session.tracks.upcoming?.play ?? playback.isOn,
            canToggle: !playback.blocked || playback.playing,
          }
        : null;
    this.#ifNew("playback", report, () => desktop.setMediaPlayback?.(report));
  }

  /**
   * Takes back only what was reported as on. With `kept`, the window's state and body classes stay
   * in place, and `keepsKeys` does the same for the media keys.
   */
  dispose(kept: boolean, keepsKeys: boolean, wasForeground: boolean): void {
    const { compact, hardwareOwnerId, id, scope } = this.#session;
    const desktop = desktopBridge();
    if (!keepsKeys && this.#told.get("keys") === "true") desktop?.setPinnedMediaKeys?.(hardwareOwnerId, false, false);
    if (this.#told.get("tray") === "true") desktop?.setTrayPlayer?.(id, false);
    if (wasForeground) {
      mediaSlideController().cancel();
      if (!kept) {
        desktop?.setMediaActive?.(false, scope);
        desktop?.setMediaPlayback?.(null);
      }
    }
    // The list is emptied before the calls, so disposing twice doesn't unsubscribe twice.
    for (const end of this.#ends.splice(0)) end();
    if (compact && !kept) document.body.classList.remove(COMPACT, HOVERED, CONTROLS_ONLY, WIDGET_HIDDEN);
  }

  /**
   * Compares values as JSON text, so equal objects count as unchanged. With "tray" starting at
   * "false", a first report of false is dropped, true is sent, and a second true is dropped again.
   * A name without a starting value is sent the first time.
   */
  #ifNew(name: string, value: unknown, tell: () => void): void {
    const text = JSON.stringify(value);
    if (this.#told.get(name) === text) return;
    this.#told.set(name, text);
    tell();
  }

  #showWidget(floating: boolean, animate: boolean): void {
    const session = this.#session;
    const { classList } = document.body;
    const slides = mediaSlideController();
    const isOnlyBar = session.compact && !floating;
    // Must be read before the class is toggled below, or the slide-in at the end would never
    // start.
    const wasOnlyBar = classList.contains(CONTROLS_ONLY);
    // Returns before reporting the visibility or setting the bar's class, so the window keeps its
    // size during the slide. Once WIDGET_HIDDEN is set, this condition fails and a later call can
    // shrink the window.
    if (animate && isOnlyBar && !wasOnlyBar && !classList.contains(WIDGET_HIDDEN)) {
      // The window shrinks after the video has slid out.
      const inForeground = (run: () => void) => () => {
        if (session.isForeground) run();
      };
      const hide = inForeground(() => classList.add(WIDGET_HIDDEN));
      if (!slides.hiding)
        slides.hide(
          inForeground(() => session.update(false)),
          hide,
        );
      return;
    }
    // Other updates during the slide must not shrink the window early.
    if (slides.hiding && isOnlyBar) return;
    if (!slides.held) slides.cancel();
    const isVisible = floating || session.requiredVideo;
    this.#ifNew("widget", isVisible, () => desktopBridge()?.setMediaWidgetVisible?.(isVisible, session.layout));
    classList.toggle(CONTROLS_ONLY, isOnlyBar);
    if (!isOnlyBar) classList.remove(WIDGET_HIDDEN);
    if (animate && session.compact && wasOnlyBar && !isOnlyBar) slides.show();
  }

  /**
   * Entering the compact shape also pins the session; leaving it doesn't unpin it. A slide held
   * here while the window is moving isn't cancelled by #showWidget.
   */
  #setCompact(on: boolean): void {
    const session = this.#session;
    const slides = mediaSlideController();
    session.compact = on;
    if (on) session.pinned = true;
    document.body.classList.toggle(COMPACT, on);
    if (!on) {
      slides.cancel();
      document.body.classList.remove(CONTROLS_ONLY, WIDGET_HIDDEN, HOVERED);
    } else if (session.floating && isWindowMoving()) slides.hold();
    session.update(false);
  }

  #setStaged(on: boolean): void {
    const session = this.#session;
    session.staged = on;
    session.stage?.set(on);
    settleStage();
    session.update(false);
  }

  async #handleCommand({
    action,
    hardware = false,
    sessionId,
  }: Parameters<Parameters<DovenixDesktop["onMediaToggle"]>[0]>[0]) {
    const session = this.#session;
    const { playback } = session;
    // Hardware keys address the owner id, which is handed over from track to track, while other
    // commands address this one session.
    const isMeant = sessionId === (hardware ? session.hardwareOwnerId : session.id);
    if (!isMeant || !session.valid || isMediaPlayerBlocked()) return;
    if (action === "close") {
      await session.closeWindow?.();
      return;
    }
    if (action === "open-detached") {
      // Accepted only while this session is offered in the tray. It comes to the foreground before
      // the window is detached.
      if (hardware || this.#told.get("tray") !== "true") return;
      if (!session.isForeground) session.activate(false);
      desktopBridge()?.detachMediaWindow?.(true);
      return;
    }
    // Hardware keys work in the background too, as long as they were last reported as held. Other
    // commands need a foreground player that the page can control and that has begun.
    const isReady = session.isForeground && !session.partial && playback.hasBegun;
    if (hardware ? this.#told.get("keys") === "true" : isReady) await playback.act(action);
  }
}
