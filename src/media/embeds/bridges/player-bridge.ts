/**
 * Communicates with the player in a service's frame. This class contains what all players share: it checks messages,
 * reports the end of each run once, and stops when the player is no longer needed.
 */
import type { EmbedBuildOptions, PlayerController } from "../../types/index.ts";

export interface PlayerBridgeOptions extends EmbedBuildOptions {
  /** Receives the player's data about its video, repeatedly. */
  onVideoData?(data: unknown): void;
}

export type PlayerMessage = Readonly<Record<string, unknown>>;

/** Longer messages are ignored. */
const MESSAGE_LENGTH = 1_000_000;

export abstract class PlayerBridge {
  protected readonly frame: HTMLIFrameElement;
  protected readonly options: PlayerBridgeOptions;
  protected readonly view: Window;
  /** Aborted when the bridge is removed */
  protected readonly signal: AbortSignal;
  /** In seconds */
  protected position = 0;
  /** Whether the player has played since its page was loaded */
  protected started = false;
  readonly #origin: string;
  readonly #detached = new AbortController();
  #controlled = false;
  #endReported = false;

  constructor(frame: HTMLIFrameElement, origin: string, options: PlayerBridgeOptions, view: Window) {
    this.frame = frame;
    this.options = options;
    this.view = view;
    this.signal = this.#detached.signal;
    this.#origin = origin;
    view.addEventListener("message", (event) => this.#onMessage(event), { signal: this.signal });
  }

  detach(): void {
    this.#detached.abort();
  }

  protected get live(): boolean {
    return !this.signal.aborted && this.frame.isConnected && this.options.isCurrent?.() !== false;
  }

  protected abstract handleMessage(message: PlayerMessage): void;
  protected abstract controller(): PlayerController;
  /** Subscribes to the player's events. */
  protected abstract subscribe(): void;

  protected send(message: PlayerMessage): void {
    if (this.live) this.frame.contentWindow?.postMessage(JSON.stringify(message), this.#origin);
  }

  protected get controlled(): boolean {
    return this.#controlled;
  }

  /** The player responds, so its owner can control it. */
  protected takeControl(): void {
    if (this.#controlled) return;
    this.#controlled = true;
    this.subscribe();
    this.options.onController?.(this.controller());
  }

  /** The frame has loaded a new page. */
  protected loseControl(): void {
    this.#controlled = this.started = this.#endReported = false;
    this.options.onController?.(null);
  }

  protected reportStart(): void {
    this.started = true;
    this.#endReported = false;
    this.options.onState?.({ playing: true });
  }

  /** Each run ends only once. */
  protected reportEnd(): void {
    if (!this.started || this.#endReported || !this.live) return;
    this.#endReported = true;
    this.options.onState?.({ playing: false });
    this.options.onEnded?.();
  }

  protected reportFailure(): void {
    this.frame.dispatchEvent(new Event("error"));
  }

  #onMessage({ data, origin, source }: MessageEvent<unknown>): void {
    if (!this.live || !source || source !== this.frame.contentWindow || origin !== this.#origin) return;
    if (typeof data !== "string" || data.length > MESSAGE_LENGTH) return;
    let message: unknown;
    try {
      message = JSON.parse(data);
    } catch {
      // Players send other messages as well.
      return;
    }
    if (typeof message === "object" && message) this.handleMessage(message as PlayerMessage);
  }
}
