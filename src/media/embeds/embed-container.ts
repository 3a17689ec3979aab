/**
 * Builds a provider's player in its container: a placeholder until it is ready, and if it doesn't load, buttons for
 * retrying and for opening the media's page. The media row creates one for each player.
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

/** How long a player may take to become ready, in milliseconds */
export const PLAYER_TIMEOUT = 22_000;
/** A placeholder that disappears immediately would only flicker. */
const MIN_COVER_TIME = 500;

export interface EmbedContainerOptions extends EmbedBuildOptions {
  /** If false, there is no placeholder. */
  showSkeleton?: boolean;
  onWidgetState?(state: EmbedLoadState): void;
  onError?(error: unknown): void;
  onRetry?(): void;
  /** Called when the provider requests another height. */
  onResize?(height: number): void;
  /** Returns true if a player outside the page has to be kept. */
  retained?(): boolean;
  /** The element that gets the heights requested by the provider, instead of the container */
  anchor?: HTMLElement;
  /** Loads a frame even if it isn't visible. */
  eager?: boolean;
  /** The media's own page, for the link to it */
  url?: string;
  /** The title for screen readers; the provider's name by default */
  title?: string;
}

export interface EmbedContainer {
  destroy(): void;
  /** Resolves when the build has ended, successfully or not. */
  promise: Promise<void>;
}

/** Builds a player in an element. It ends when the element is removed or `isValid` returns false. */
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
  readonly #revealFrom = performance.now() + MIN_COVER_TIME;
  #handle: EmbedHandle | undefined;
  #skeleton: HTMLElement | undefined;
  #actions: HTMLElement | undefined;
  #timeout: ReturnType<typeof setTimeout> | undefined;
  #reveal: ReturnType<typeof setTimeout> | undefined;
  /** Ready or failed */
  #settled = false;
  #loaded = false;

  constructor(container: HTMLElement, provider: EmbedProvider, isValid: () => boolean, options: EmbedContainerOptions) {
    this.#container = container;
    this.#provider = provider;
    this.#isValid = isValid;
    this.#options = options;
  }

  get #alive(): boolean {
    const isPresent = this.#container.isConnected || this.#options.retained?.() === true;
    return !this.#ended.signal.aborted && isPresent && this.#isValid();
  }

  /** Whether the provider reports when its player is ready */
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
    this.#timeout = setTimeout(() => this.#giveUp(), PLAYER_TIMEOUT);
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
      if (!handle) throw new Error("The provider hasn't created a player.");
      this.#handle = handle;
      this.#take(handle);
    } catch (error) {
      if (!this.#alive) {
        this.destroy();
        return;
      }
      console.error("A player could not be created.", error);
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
    if (element instanceof HTMLIFrameElement) this.#setUpFrame(element);
    this.#container.append(element);
    if (isMedia) this.#atEnd(this.#drive(element));
    handle.mount?.();
    if (!isMedia) return;
    if (element.readyState >= HTMLMediaElement.HAVE_METADATA) this.#onReady();
    if (this.#options.autoplay) void this.#play(element);
  }

  #setUpFrame(frame: HTMLIFrameElement): void {
    const { frameRights, playerReadiness, readiness } = this.#provider;
    limitFrame(frame, frameRights);
    // Players that can't be controlled would react to media keys independently of the session.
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
      const reportUse = () => setPlayerUse(media, !media.paused && !signal.aborted);
      for (const type of ["playing", "pause"]) media.addEventListener(type, reportUse, { signal });
      this.#atEnd(reportUse);
      // The end is also reported for players that aren't controlled.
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
      // The user has paused it already, or its own error event reports the cause.
      else if (name !== "AbortError" && !media.error) this.#onError(error);
    }
  }

  #report(state: EmbedLoadState): void {
    this.#options.onWidgetState?.(state);
  }

  #onReady(): void {
    if (!this.#alive) return;
    clearTimeout(this.#timeout);
    this.#settled = true;
    this.#scheduleReveal();
    this.#report("ready");
  }

  #onLoad(): void {
    // Without a network, the frame loads the browser's error page.
    if (!this.#alive || this.#settled || !navigator.onLine) return;
    this.#loaded = true;
    // The player has loaded after all.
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
    clearTimeout(this.#timeout);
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
    // The user has to press play in the player itself.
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
    clearTimeout(this.#timeout);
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

/** Ends a player. A video that is only removed from the page would keep playing. */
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
