/**
 * Serves the desktop's small player while nothing is playing: tells it what this manager could play, and starts playing
 * when the user presses one of its buttons. It also tells a player in another window which folder is open here. Does
 * nothing in a browser.
 */
import type { DovenixDesktop } from "../../shared/desktop/index.ts";
import { isPublicPage, onAccountChange } from "../server/state/index.ts";
import {
  isMediaPlayerBlocked,
  mediaEmbedsEnabled,
  onMediaPlayerBlockedChange,
  widgetConsentEvent,
} from "./embeds/index.ts";
import { makeHostContext, managerStrip } from "./manager-context.ts";
import { lastOpenFolderId } from "./player/queue/index.ts";
import type { EmptyQueueControls } from "./player/session/index.ts";
import {
  type AccountGuard,
  parseProviderFilter,
  playbackStateEvent,
  postPlaybackPreferences,
  readPlaybackPreferences,
  savePlaybackPreferences,
} from "./player/state/index.ts";

type Button = "previous" | "play" | "next";
const isButton = (action: string): action is Button => ["previous", "play", "next"].includes(action);

/** Calls back immediately, and whenever the last open folder changes. */
function followOpenFolder(tell: (id: string | null) => void, signal: AbortSignal): void {
  const strip = managerStrip();
  let told: string | null | undefined;
  const look = () => {
    const id = lastOpenFolderId(strip);
    if (id === told) return;
    told = id;
    tell(id);
  };
  if (!strip || signal.aborted) return;
  const changes = new MutationObserver(look);
  changes.observe(strip, { childList: true });
  signal.addEventListener("abort", () => changes.disconnect(), { once: true });
  look();
}

/** While another window is playing, its folder menu offers the folder that is open here. */
function reportOpenFolder(desktop: Partial<DovenixDesktop>, view: AccountGuard, signal: AbortSignal): void {
  let watching: AbortController | null = null;
  const follow = () => {
    if (isMediaPlayerBlocked() && !signal.aborted) {
      if (watching) return;
      watching = new AbortController();
      const tell = (id: string | null) => {
        if (view.isCurrent()) desktop.setManagerMediaFolder?.(id === null ? null : { scope: view.url, id });
      };
      followOpenFolder(tell, watching.signal);
    } else if (watching) {
      watching.abort();
      watching = null;
      desktop.setManagerMediaFolder?.(null);
    }
  };
  const end = onMediaPlayerBlockedChange(follow);
  signal.addEventListener("abort", () => {
    end();
    follow();
  });
  follow();
}

/** A connection with the empty player, from one pairing id to the next */
class Pairing {
  readonly #id: number;
  readonly #desktop: Partial<DovenixDesktop>;
  readonly #view: AccountGuard;
  readonly #signal: AbortSignal;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #controls: EmptyQueueControls | null = null;
  /** The button whose queue is about to start */
  #changing: Button | null = null;

  constructor(id: number, desktop: Partial<DovenixDesktop>, view: AccountGuard, signal: AbortSignal) {
    this.#id = id;
    this.#desktop = desktop;
    this.#view = view;
    this.#signal = signal;
    const publish = () => this.#publishSoon();
    const ends = onMediaPlayerBlockedChange(publish);
    signal.addEventListener("abort", () => {
      ends();
      clearTimeout(this.#timer);
    });
    const events = [
      playbackStateEvent,
      widgetConsentEvent,
      "dovenix-bookmark-tree-change",
      "dovenix-media-results-change",
    ];
    for (const name of events) window.addEventListener(name, publish, { signal });
    onAccountChange("settings", publish, signal);
    followOpenFolder(publish, signal);
    publish();
  }

  get #isCurrent(): boolean {
    return !this.#signal.aborted && this.#view.isCurrent();
  }

  async act(action: string, list: unknown): Promise<void> {
    if (!this.#isCurrent || isPublicPage()) return;
    if (action === "providers") this.#setProviders(list);
    else if (isButton(action) && !this.#changing && mediaEmbedsEnabled()) await this.#start(action);
  }

  #setProviders(list: unknown): void {
    const providers = parseProviderFilter(list);
    if (!providers) return;
    const { hash } = this.#view;
    savePlaybackPreferences({ providers }, window, hash);
    const { loop, mode } = readPlaybackPreferences(window, hash);
    void import("./player/session/index.ts").then(({ installMediaSessions }) => {
      installMediaSessions();
      return postPlaybackPreferences(this.#view, { mode: mode ?? "recursive", loop, providers });
    });
    this.#publishSoon();
  }

  async #start(button: Button): Promise<void> {
    this.#changing = button;
    this.#tell();
    let isStarted = false;
    try {
      const { startDetachedQueue } = await import("./player/session/index.ts");
      const isConfirmed = await this.#desktop.confirmStartMediaQueue?.(this.#id);
      if (!isConfirmed || !this.#isCurrent) return;
      const row = await startDetachedQueue(makeHostContext(this.#view), lastOpenFolderId(managerStrip()), button);
      isStarted = row !== null;
    } catch (error) {
      console.error("[media center] Could not start the detached queue.", error);
    } finally {
      this.#changing = null;
      if (!isStarted) this.#publishSoon();
    }
  }

  #publishSoon(): void {
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      this.#publish().catch((error: unknown) => console.error("[media center] Could not restore playback.", error));
    });
  }

  async #publish(): Promise<void> {
    const { detachedQueue } = await import("./player/session/index.ts");
    if (!this.#isCurrent) return;
    const strip = managerStrip();
    this.#controls = detachedQueue(makeHostContext(this.#view).root(), lastOpenFolderId(strip))?.controls ?? null;
    this.#tell();
  }

  #tell(): void {
    if (!this.#isCurrent) return;
    const state = this.#controls && { ...this.#controls, changing: this.#changing };
    this.#desktop.setEmptyQueueState?.(this.#id, state);
  }
}

/** Offers this manager to the empty player until the signal ends it. */
export function serveEmptyPlayer(view: AccountGuard, signal: AbortSignal): void {
  const desktop: Partial<DovenixDesktop> | undefined = globalThis.dovenixDesktop;
  if (!desktop) return;
  reportOpenFolder(desktop, view, signal);
  let paired: { id: number; pairing: Pairing; end: AbortController } | null = null;
  const pair = (id: number | null) => {
    paired?.end.abort();
    paired = null;
    if (id === null || signal.aborted || !view.isCurrent()) return;
    const end = new AbortController();
    paired = { id, end, pairing: new Pairing(id, desktop, view, end.signal) };
  };
  const unsubscribe = desktop.onStartMediaQueue?.((id, action, list) => {
    if (paired?.id === id) void paired.pairing.act(action, list);
  }, pair);
  signal.addEventListener("abort", () => {
    pair(null);
    unsubscribe?.();
  });
}
