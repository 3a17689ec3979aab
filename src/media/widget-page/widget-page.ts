/**
 * Runs one player in a hidden window of the desktop application. It builds what it is told to, as a media row would, reports how it
 * goes, and drives it. It knows neither an account nor a server.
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
  PLAYER_PATIENCE,
  setSystemPlaybackState,
  watchIframeReadiness,
} from "../embeds/index.ts";
import { providerControlKind } from "../player/queue/index.ts";
import type { EmbedHandle, EmbedProvider, PlayerController } from "../types/index.ts";

/** Between two reports of the position, in milliseconds */
const POSITION_PERIOD = 250;

type Load = Extract<SharedWidgetCommand, { load: unknown }>["load"];

/** Waits for the one player that this page is for. It ends with the page. */
export function startWidgetPage(bridge: SharedWidgetBridge): void {
  const page = new WidgetPage(bridge);
  bridge.onCommand((command) => page.take(command));
  window.addEventListener("pagehide", () => page.end(), { once: true });
}

class WidgetPage {
  readonly #bridge: SharedWidgetBridge;
  readonly #ended = new AbortController();
  #loaded = false;
  #controlled = false;
  #handle: EmbedHandle | null = null;
  #controller: PlayerController | null = null;
  /** As it was last reported */
  #capabilities = "";
  #playing = false;
  #release: (() => void) | undefined;
  #patience: ReturnType<typeof setTimeout> | undefined;

  constructor(bridge: SharedWidgetBridge) {
    this.#bridge = bridge;
    const position = setInterval(() => this.#tellPosition(), POSITION_PERIOD);
    this.#atEnd(() => clearInterval(position));
    // Nobody would see it here: the page that shows the player has a stage.
    document.addEventListener("fullscreenchange", () => {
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
    this.#ended.abort();
    clearTimeout(this.#patience);
    this.#release?.();
    this.#handle?.destroy?.();
  }

  get #alive(): boolean {
    return !this.#ended.signal.aborted;
  }

  #atEnd(end: () => void): void {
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
    clearTimeout(this.#patience);
    this.#report({ failed: true, failureReason });
  }

  /** A player that refuses to begin says so as it does at its start. */
  async #run(act: () => unknown): Promise<void> {
    try {
      await act();
    } catch (error) {
      this.#onRefusal(error);
    }
  }

  #onRefusal(error: unknown): void {
    const name = error instanceof DOMException ? error.name : "";
    if (name === "NotAllowedError") this.#report({ blocked: true });
    // Somebody has paused it already, or its own error event says what is wrong.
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

  #tellPosition(): void {
    if (!this.#controller) return;
    this.#tellCapabilities();
    this.#report({ position: Math.max(this.#controller.position || 0, 0) });
  }

  /** They come and go with what is loaded. */
  #tellCapabilities(): void {
    const controller = this.#controller;
    const capabilities = WIDGET_CAPABILITIES.filter((name) => typeof controller?.[name] === "function");
    if (String(capabilities) === this.#capabilities) return;
    this.#capabilities = String(capabilities);
    this.#report({ capabilities });
  }

  #setController(controller: PlayerController | null): void {
    this.#controller = controller;
    this.#tellCapabilities();
  }

  #onReady(): void {
    clearTimeout(this.#patience);
    this.#report({ ready: true });
  }

  async #build({ autoplay, id, provider: key }: Load): Promise<void> {
    const provider = embedProviders.get(key);
    const kind = providerControlKind(key);
    // The main process asks for no others.
    if (!provider || !kind) return;
    this.#controlled = kind === "controlled";
    this.#patience = setTimeout(() => this.#fail("provider-timeout"), PLAYER_PATIENCE);
    try {
      const handle = await provider.build(id, {
        autoplay,
        isCurrent: () => this.#alive,
        onController: (controller) => this.#setController(controller),
        onReady: () => this.#onReady(),
        onState: (report) => this.#report(report),
        onEnded: () => this.#report({ playing: false, ended: true }),
      });
      if (!this.#alive) {
        handle?.destroy?.();
        return;
      }
      if (!handle) throw new Error("The provider has built no player.");
      this.#handle = handle;
      this.#place(handle, provider, autoplay);
    } catch (error) {
      console.error("A player could not be built.", error);
      this.#fail("provider-build");
    }
  }

  #place(handle: EmbedHandle, provider: EmbedProvider, autoplay: boolean): void {
    const { element } = handle;
    element.addEventListener("error", () => this.#fail("provider-error"), { signal: this.#ended.signal });
    if (element instanceof HTMLIFrameElement) this.#takeFrame(element, provider);
    document.body.append(element);
    if (element instanceof HTMLVideoElement) this.#drive(element);
    handle.mount?.();
    if (element instanceof HTMLVideoElement && autoplay) this.#run(() => element.play());
  }

  #takeFrame(frame: HTMLIFrameElement, { frameRights, playerReadiness, readiness }: EmbedProvider): void {
    limitFrame(frame, frameRights);
    if (this.#controlled) allowIframeFeature(frame);
    frame.loading = "eager";
    if (readiness) {
      const ready = () => this.#onReady();
      this.#atEnd(watchIframeReadiness(frame, { readiness, ready, resize: () => {} }));
    } else if (!playerReadiness) {
      // Without a network, the browser shows its own error in the frame, and that has loaded as well.
      frame.addEventListener("load", () => navigator.onLine && this.#onReady(), { signal: this.#ended.signal });
    }
  }

  #drive(video: HTMLVideoElement): void {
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
    if (video.readyState >= HTMLMediaElement.HAVE_METADATA) begin();
    else video.addEventListener("loadedmetadata", begin, { once: true, signal: this.#ended.signal });
  }
}

function mediaError(handle: EmbedHandle | null): MediaError | null {
  return handle?.element instanceof HTMLMediaElement ? handle.element.error : null;
}
