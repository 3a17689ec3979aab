/**
 * Runs one player in a hidden window of the desktop application. It builds the requested player like a media row,
 * reports its state, and controls it. It has no access to accounts or the server.
 */
import {
  type SharedWidgetBridge,
  type SharedWidgetCommand,
  type SharedWidgetStatus,
  WIDGET_CAPABILITIES,
} from "../../../shared/desktop/index.ts";
import {
  allowIframeFeature,
  claimSystemMediaSession,
  controlMediaElement,
  embedProviders,
  limitFrame,
  PLAYER_TIMEOUT,
  setSystemPlaybackState,
  watchIframeReadiness,
} from "../embeds/index.ts";
import { providerControlKind } from "../player/queue/index.ts";
import type { EmbedHandle, EmbedProvider, PlayerController } from "../types/index.ts";

/** The interval between reports of the position, in milliseconds */
const POSITION_PERIOD = 250;

type Load = Extract<SharedWidgetCommand, { load: unknown }>["load"];

/** Waits for the one player of this page, which ends with the page. */
export function startWidgetPage(bridge: SharedWidgetBridge): void {
  const page = new WidgetPage(bridge);
  // The page exists before the listener is registered, so a command that arrives at once finds it.
  bridge.onCommand((command) => page.take(command));
  window.addEventListener("pagehide", () => page.end(), { once: true });
}

/**
 * Leads one player from command to end: take() starts #build(), which asks the provider for an
 * element, and #place() puts it into the document. Callbacks of the player and failures go through
 * #report(), which falls silent once end() has run. A failure is only reported; it doesn't end the
 * player or the page.
 */
class WidgetPage {
  readonly #bridge: SharedWidgetBridge;
  /**
   * Its signal marks the end of the page, removes listeners and runs the cleanups registered with
   * #atEnd().
   */
  readonly #ended = new AbortController();
  /**
   * Set by the first load and never reset, so a failed player isn't replaced by a later command
   * either.
   */
  #loaded = false;
  #controlled = false;
  #handle: EmbedHandle | null = null;
  #controller: PlayerController | null = null;
  /** As last reported */
  #capabilities = "";
  /**
   * Kept so that system controls claimed in the middle of playback start with the right state.
   */
  #playing = false;
  /**
   * Present while the system's controls are claimed, so it also prevents a second claim.
   */
  #release: (() => void) | undefined;
  #timeout: ReturnType<typeof setTimeout> | undefined;

  constructor(bridge: SharedWidgetBridge) {
    this.#bridge = bridge;
    const position = setInterval(() => this.#reportPosition(), POSITION_PERIOD);
    this.#atEnd(() => clearInterval(position));
    // Full screen would be invisible here. The page that shows the player uses the stage instead.
    document.addEventListener("fullscreenchange", () => {
      // Leaving full screen triggers the same event again, this time without an element. That one
      // must not be reported.
      if (!document.fullscreenElement) return;
      void document.exitFullscreen();
      this.#report({ fullscreen: true });
    });
  }

  take(command: SharedWidgetCommand): void {
    if ("retained" in command) this.#claimSystem();
    else if ("load" in command) {
      if (this.#loaded) return;
      this.#loaded = true;
      void this.#build(command.load);
    } else if (command.action !== "seek") this.#run(() => this.#controller?.[command.action]?.());
    else if (Number.isFinite(command.value)) this.#run(() => this.#controller?.seek?.(command.value));
  }

  end(): void {
    // Aborting first silences #report(), so nothing that the player does while it is destroyed
    // reaches the bridge.
    this.#ended.abort();
    clearTimeout(this.#timeout);
    this.#release?.();
    this.#handle?.destroy?.();
  }

  get #alive(): boolean {
    return !this.#ended.signal.aborted;
  }

  #atEnd(end: () => void): void {
    // A cleanup registered after the end would never run, because the signal fires once. Callers
    // must be sure that the page is still alive.
    this.#ended.signal.addEventListener("abort", end, { once: true });
  }

  #report(status: SharedWidgetStatus): void {
    if (!this.#alive) return;
    if (status.playing !== undefined) {
      this.#playing = status.playing;
      if (this.#release) setSystemPlaybackState(this.#bridge, status.playing);
    }
    this.#bridge.status(status);
  }

  #fail(failureReason: NonNullable<SharedWidgetStatus["failureReason"]>): void {
    // Otherwise a player that has already failed would be reported again as a timeout.
    clearTimeout(this.#timeout);
    this.#report({ failed: true, failureReason });
  }

  /** A player that refuses to play later is reported like one that refuses at the start. */
  async #run(act: () => unknown): Promise<void> {
    // Awaiting inside the try catches both an exception thrown at once and a promise rejected
    // later, such as that of play().
    try {
      await act();
    } catch (error) {
      this.#onRefusal(error);
    }
  }

  #onRefusal(error: unknown): void {
    // Errors other than a DOMException get an empty name and thus count as failures, unless the
    // media element holds an error of its own.
    const name = error instanceof DOMException ? error.name : "";
    if (name === "NotAllowedError") this.#report({ blocked: true });
    // The user has paused it already, or its own error event reports the cause.
    else if (name !== "AbortError" && this.#alive && !mediaError(this.#handle)) this.#fail("provider-error");
  }

  #claimSystem(): void {
    if (!this.#controlled || this.#release) return;
    const tell = (systemAction: NonNullable<SharedWidgetStatus["systemAction"]>) => () =>
      this.#report({ systemAction });
    const handlers = {
      play: tell("play"),
      pause: tell("pause"),
      next: tell("next"),
      previous: tell("previous"),
      toggle: tell("toggle"),
    };
    this.#release = claimSystemMediaSession(this.#bridge, handlers, this.#playing);
  }

  #reportPosition(): void {
    if (!this.#controller) return;
    this.#reportCapabilities();
    // An unknown position such as NaN becomes 0, and a negative one such as -0.2 is raised to 0.
    this.#report({ position: Math.max(this.#controller.position || 0, 0) });
  }

  /** They depend on the loaded media. */
  #reportCapabilities(): void {
    const controller = this.#controller;
    const capabilities = WIDGET_CAPABILITIES.filter((name) => typeof controller?.[name] === "function");
    // Lists are compared as text, for example "play,pause". The initial "" equals an empty list,
    // so a first controller without capabilities causes no report.
    if (String(capabilities) === this.#capabilities) return;
    this.#capabilities = String(capabilities);
    this.#report({ capabilities });
  }

  #setController(controller: PlayerController | null): void {
    this.#controller = controller;
    this.#reportCapabilities();
  }

  #onReady(): void {
    clearTimeout(this.#timeout);
    this.#report({ ready: true });
  }

  async #build({ autoplay, id, provider: key }: Load): Promise<void> {
    const provider = embedProviders.get(key);
    const kind = providerControlKind(key);
    // The main process only requests known providers.
    if (!provider || !kind) return;
    // Set before the first await, so a "retained" command that arrives while the player is being
    // built can already claim the system's controls.
    this.#controlled = kind === "controlled";
    // The time starts before the provider is asked, so it covers the building of the player as
    // well as its loading.
    this.#timeout = setTimeout(() => this.#fail("provider-timeout"), PLAYER_TIMEOUT);
    try {
      const handle = await provider.build(id, {
        autoplay,
        isCurrent: () => this.#alive,
        onController: (controller) => this.#setController(controller),
        onReady: () => this.#onReady(),
        onState: (report) => this.#report(report),
        onEnded: () => this.#report({ playing: false, ended: true }),
      });
      // If the page ended during the build, end() found no handle to destroy, so the late player
      // is destroyed here.
      if (!this.#alive) {
        handle?.destroy?.();
        return;
      }
      // Thrown inside the try, so a missing player is reported as "provider-build" like an
      // exception of the provider.
      if (!handle) throw new Error("The provider hasn't created a player.");
      this.#handle = handle;
      this.#place(handle, provider, autoplay);
    } catch (error) {
      console.error("A player could not be created.", error);
      this.#fail("provider-build");
    }
  }

  #place(handle: EmbedHandle, provider: EmbedProvider, autoplay: boolean): void {
    const { element } = handle;
    element.addEventListener("error", () => this.#fail("provider-error"), { signal: this.#ended.signal });
    // The limits must be in place before the frame is inserted, because it starts to load at that
    // moment.
    if (element instanceof HTMLIFrameElement) this.#setUpFrame(element, provider);
    document.body.append(element);
    if (element instanceof HTMLVideoElement) this.#drive(element);
    handle.mount?.();
    // Only a video element is started here. Other players learn of autoplay through the build
    // options.
    if (element instanceof HTMLVideoElement && autoplay) this.#run(() => element.play());
  }

  #setUpFrame(frame: HTMLIFrameElement, { frameRights, playerReadiness, readiness }: EmbedProvider): void {
    limitFrame(frame, frameRights);
    if (this.#controlled) allowIframeFeature(frame);
    frame.loading = "eager";
    // Ready comes from one of three sources: messages watched in the frame, its load event, or,
    // with playerReadiness, the player's own onReady callback.
    if (readiness) {
      const ready = () => this.#onReady();
      this.#atEnd(watchIframeReadiness(frame, { readiness, ready, resize: () => {} }));
    } else if (!playerReadiness) {
      // Without a network, the frame loads the browser's error page.
      frame.addEventListener("load", () => navigator.onLine && this.#onReady(), { signal: this.#ended.signal });
    }
  }

  #drive(video: HTMLVideoElement): void {
    // Held back until the metadata is there, so that the controller is announced together with
    // readiness and not before.
    let controller: PlayerController | null = null;
    const detach = controlMediaElement(video, {
      onController: (given) => {
        controller = given;
      },
      onState: (report) => this.#report(report),
      onEnded: () => this.#report({ playing: false, ended: true }),
    });
    this.#atEnd(detach);
    const begin = () => {
      this.#setController(controller);
      this.#onReady();
    };
    // If the metadata has already arrived, its event won't come again and waiting for it would end
    // in a timeout.
    if (video.readyState >= HTMLMediaElement.HAVE_METADATA) begin();
    else video.addEventListener("loadedmetadata", begin, { once: true, signal: this.#ended.signal });
  }
}

/**
 * Gives null for a frame or a missing player, so their refusals are reported as failures.
 */
function mediaError(handle: EmbedHandle | null): MediaError | null {
  return handle?.element instanceof HTMLMediaElement ? handle.element.error : null;
}
