/**
 * Builds a provider's player in its place: a placeholder until it is ready, and another try or the media's page when it doesn't
 * come. The media row has one for each player that it builds.
 */
import { lang } from "../../core/texts/index.ts";
import type { EmbedBuildOptions, EmbedHandle, EmbedLoadState, EmbedProvider, PlayerReport } from "../types/index.ts";
import { controlMediaElement } from "./control-media-element.ts";
import { applyEmbedSkeleton, createEmbedSkeleton, showEmbedLoadActions } from "./embed-frame.ts";
import { allowIframeFeature, limitFrame } from "./frame-rights.ts";
import { isUsableHeight, watchIframeReadiness } from "./iframe-readiness.ts";
import { onPageChange } from "./page-changes.ts";
import { setPlayerUse } from "./players-in-use.ts";
import { bindMediaElementSession } from "./system-media-session.ts";

/** So long a player may take until it is ready, in milliseconds. */
export const PLAYER_PATIENCE = 22_000;
/** A placeholder that comes and goes at once would only flicker. */
const LEAST_COVER = 500;

export interface EmbedContainerOptions extends EmbedBuildOptions {
  /** False leaves out the placeholder. */
  showSkeleton?: boolean;
  onWidgetState?(state: EmbedLoadState): void;
  onError?(error: unknown): void;
  onRetry?(): void;
  /** The provider has asked for another height. */
  onResize?(height: number): void;
  /** True while a player out of the page must live on */
  retained?(): boolean;
  /** Gets the heights that the provider asks for, in place of the container. */
  anchor?: HTMLElement;
  /** A frame loads also out of sight. */
  eager?: boolean;
  /** Where the media lie, for people who go there */
  url?: string;
  /** What plays, for screen readers; the provider's name unless given. */
  title?: string;
}

export interface EmbedContainer {
  destroy(): void;
  /** Resolves once the build has ended, whatever came of it. */
  promise: Promise<void>;
}

/** Builds a player in an element. It ends by itself with that, and with `isValid`. */
export function createEmbedContainer(
  container: HTMLElement,
  provider: EmbedProvider,
  id: string,
  isValid: () => boolean,
  options: EmbedContainerOptions = {},
): EmbedContainer {
  const player = new PlayerPlace(container, provider, isValid, options);
  player.begin(id);
  return { destroy: () => player.destroy(), promise: player.build(id) };
}

class PlayerPlace {
  readonly #container: HTMLElement;
  readonly #provider: EmbedProvider;
  readonly #isValid: () => boolean;
  readonly #options: EmbedContainerOptions;
  readonly #ended = new AbortController();
  readonly #revealFrom = performance.now() + LEAST_COVER;
  #handle: EmbedHandle | undefined;
  #skeleton: HTMLElement | undefined;
  #actions: HTMLElement | undefined;
  #patience: ReturnType<typeof setTimeout> | undefined;
  #reveal: ReturnType<typeof setTimeout> | undefined;
  /** Ready, or failed */
  #settled = false;
  #loaded = false;

  constructor(container: HTMLElement, provider: EmbedProvider, isValid: () => boolean, options: EmbedContainerOptions) {
    this.#container = container;
    this.#provider = provider;
    this.#isValid = isValid;
    this.#options = options;
  }

  get #alive(): boolean {
    const isThere = this.#container.isConnected || this.#options.retained?.() === true;
    return !this.#ended.signal.aborted && isThere && this.#isValid();
  }

  /** Whether the provider says itself when its player is ready */
  get #speaks(): boolean {
    return Boolean(this.#provider.readiness || this.#provider.playerReadiness);
  }

  begin(id: string): void {
    const skeleton = applyEmbedSkeleton(this.#container, this.#provider, id);
    if (this.#options.showSkeleton !== false) {
      this.#skeleton = createEmbedSkeleton(skeleton);
      this.#container.append(this.#skeleton);
    }
    this.#container.ariaBusy = "true";
    this.#container.dataset["widgetCover"] = "loading";
    this.#atEnd(onPageChange(() => this.#alive || this.destroy()));
    this.#report("loading");
    this.#patience = setTimeout(() => this.#giveUp(), PLAYER_PATIENCE);
  }

  async build(id: string): Promise<void> {
    try {
      if (!this.#alive) {
        this.destroy();
        return;
      }
      const handle = await this.#provider.build(id, {
        ...this.#options,
        isCurrent: () => this.#alive,
        onReady: () => this.#onReady(),
        onState: (report) => this.#onState(report),
      });
      if (!this.#alive) {
        release(handle);
        this.destroy();
        return;
      }
      if (!handle) throw new Error("The provider has built no player.");
      this.#handle = handle;
      this.#take(handle);
    } catch (error) {
      if (!this.#alive) {
        this.destroy();
        return;
      }
      console.error("A player could not be built.", error);
      this.#onError(error);
    }
  }

  destroy(): void {
    if (this.#ended.signal.aborted) return;
    this.#uncover();
    this.#ended.abort();
    release(this.#handle);
  }

  #atEnd(end: () => void): void {
    this.#ended.signal.addEventListener("abort", end, { once: true });
  }

  #take(handle: EmbedHandle): void {
    const { element } = handle;
    const { signal } = this.#ended;
    const isMedia = element instanceof HTMLMediaElement;
    if (isMedia) element.ariaLabel = this.#options.title || lang(this.#provider.name);
    if (isMedia) element.addEventListener("loadedmetadata", () => this.#onReady(), { signal });
    else element.addEventListener("load", () => this.#onLoad(), { signal });
    element.addEventListener("error", () => this.#onError(errorOf(element)), { signal });
    if (element instanceof HTMLIFrameElement) this.#takeFrame(element);
    this.#container.append(element);
    if (isMedia) this.#atEnd(this.#drive(element));
    handle.mount?.();
    if (!isMedia) return;
    if (element.readyState >= HTMLMediaElement.HAVE_METADATA) this.#onReady();
    if (this.#options.autoplay) void this.#play(element);
  }

  #takeFrame(frame: HTMLIFrameElement): void {
    const { frameRights, playerReadiness, readiness } = this.#provider;
    limitFrame(frame, frameRights);
    // The others can't be driven: with the keys they would play beside the session.
    if (playerReadiness && this.#options.onController) allowIframeFeature(frame);
    frame.title ||= lang(this.#provider.name);
    if (this.#options.eager) frame.loading = "eager";
    if (!readiness) return;
    const ready = () => this.#onReady();
    const resize = (height: number) => this.#onResize(height);
    this.#atEnd(watchIframeReadiness(frame, { readiness, ready, resize }));
  }

  #drive(media: HTMLMediaElement): () => void {
    const { onController, onEnded } = this.#options;
    if (!onController) {
      const { signal } = this.#ended;
      const unbind = bindMediaElementSession(media);
      const tellUse = () => setPlayerUse(media, !media.paused && !signal.aborted);
      for (const type of ["playing", "pause"]) media.addEventListener(type, tellUse, { signal });
      this.#atEnd(tellUse);
      // Whoever builds a player without driving it may still want to know of its end.
      media.addEventListener("ended", () => this.#alive && onEnded?.(), { signal });
      return unbind;
    }
    return controlMediaElement(media, {
      onController,
      onEnded: () => this.#alive && onEnded?.(),
      onState: (report) => this.#onState(report),
    });
  }

  async #play(media: HTMLMediaElement): Promise<void> {
    try {
      await media.play();
    } catch (error) {
      if (!this.#alive) return;
      const name = error instanceof DOMException ? error.name : "";
      if (name === "NotAllowedError") this.#onState({ blocked: true });
      // Somebody has paused it already, or its own error event says what is wrong.
      else if (name !== "AbortError" && !media.error) this.#onError(error);
    }
  }

  #report(state: EmbedLoadState): void {
    this.#options.onWidgetState?.(state);
  }

  #onReady(): void {
    if (!this.#alive) return;
    clearTimeout(this.#patience);
    this.#settled = true;
    this.#scheduleReveal();
    this.#report("ready");
  }

  #onLoad(): void {
    // Without a network, the browser shows its own error in the frame, and that has loaded as well.
    if (!this.#alive || this.#settled || !navigator.onLine) return;
    this.#loaded = true;
    // It has come after all.
    if (this.#actions && this.#speaks) {
      this.#offerActions(false);
      return;
    }
    this.#clearActions();
    if (!this.#speaks) this.#scheduleReveal();
    this.#report("loaded");
  }

  #onError(error: unknown): void {
    if (!this.#alive) return;
    clearTimeout(this.#patience);
    this.#settled = true;
    this.#options.onError?.(error);
    if (!this.#handle?.managesReadiness) {
      this.#offerActions(true);
      return;
    }
    this.#uncover();
    this.#report("error");
  }

  #onState(report: PlayerReport): void {
    if (!this.#alive) return;
    // People have to press play in the player itself.
    if (report.blocked && !this.#settled && !this.#actions) this.#scheduleReveal();
    this.#options.onState?.(report);
  }

  #onResize(height: number): void {
    if (!this.#alive || !isUsableHeight(height)) return;
    const { style } = this.#options.anchor ?? this.#container;
    style.height = `${height}px`;
    style.maxHeight = "none";
    this.#options.onResize?.(height);
  }

  #giveUp(): void {
    if (!this.#alive || this.#settled) return;
    if (!this.#loaded) {
      this.#offerActions(true);
      return;
    }
    if (this.#speaks) {
      this.#offerActions(false);
      return;
    }
    this.#clearSkeleton();
    this.#report("unverified");
  }

  #offerActions(failed: boolean): void {
    const { onRetry, url } = this.#options;
    this.#uncover();
    this.#actions = showEmbedLoadActions(this.#container, {
      failed,
      ...(url !== undefined && { url }),
      ...(onRetry && { onRetry: () => this.#alive && onRetry() }),
    });
    this.#report(failed ? "error" : "unverified");
  }

  #scheduleReveal(): void {
    const wait = this.#revealFrom - performance.now();
    if (wait <= 0) this.#showPlayer();
    else this.#reveal ??= setTimeout(() => this.#showPlayer(), wait);
  }

  #showPlayer(): void {
    clearTimeout(this.#reveal);
    this.#reveal = undefined;
    if (!this.#alive) return;
    if (this.#settled) {
      this.#clearSkeleton();
      this.#clearActions();
    } else this.#skeleton?.classList.add("embed-skeleton-pending");
    const { dataset } = this.#container;
    if (dataset["widgetCover"]) dataset["widgetCover"] = "open";
  }

  #uncover(): void {
    clearTimeout(this.#reveal);
    this.#reveal = undefined;
    delete this.#container.dataset["widgetCover"];
    this.#clearSkeleton();
    this.#clearActions();
  }

  #clearSkeleton(): void {
    clearTimeout(this.#patience);
    this.#skeleton?.remove();
    this.#skeleton = undefined;
    this.#container.ariaBusy = "false";
  }

  #clearActions(): void {
    this.#actions?.remove();
    this.#actions = undefined;
  }
}

function errorOf(element: HTMLElement): unknown {
  return (element instanceof HTMLMediaElement && element.error) || new Error("The player could not be loaded.");
}

/** Ends a player: a film that is only taken out of the page would play on. */
function release(handle: EmbedHandle | null | undefined): void {
  if (!handle) return;
  const { element } = handle;
  handle.destroy?.();
  if (element instanceof HTMLMediaElement) {
    element.pause();
    element.removeAttribute("src");
    element.load();
  }
  element.remove();
}
