/** Controls YouTube's player through its "IFrame Player API". */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { PlayerController } from "../../types/index.ts";
import { fieldAt, numberAt } from "../message-fields.ts";
import { PlayerBridge, type PlayerBridgeOptions, type PlayerMessage } from "./player-bridge.ts";

const CHANNEL = "widget";
const STATE_EVENT = "onStateChange";
const ERROR_EVENT = "onError";
const READY_EVENTS: readonly unknown[] = ["initialDelivery", "onReady", "alreadyInitialized"];
/** These messages contain all values that have changed. */
const DELIVERIES: readonly unknown[] = ["initialDelivery", "infoDelivery"];

const ENDED = 0;
const PLAYING = 1;
const PAUSED = 2;
/** The video doesn't exist, or its owner has disabled embedding. A click doesn't help. */
const UNPLAYABLE: readonly unknown[] = [100, 101, 150];

/**
 * The player can't receive messages before its page has loaded, so greet it repeatedly until it answers: the interval
 * in milliseconds, and the maximum number of attempts.
 */
const GREETING_PERIOD = 250;
const MAX_GREETINGS = 80;

let players = 0;

export class YouTubeBridge extends PlayerBridge {
  readonly #id = `dovenix-player-${++players}`;
  #greetings = 0;
  #greeting: number | undefined;
  #failed = false;

  constructor(frame: HTMLIFrameElement, options: PlayerBridgeOptions, view: Window) {
    super(frame, embedOrigin("youtube"), options, view);
    frame.addEventListener("load", () => this.#onLoad(), { signal: this.signal });
    this.signal.addEventListener("abort", () => this.#stopGreeting(), { once: true });
    this.#startGreeting();
  }

  protected handleMessage(message: PlayerMessage): void {
    const { event, id, info } = message;
    // After a failure, the player still reports that it is ready, although it has nothing to play.
    if (id !== this.#id || this.#failed) return;
    if (event === "readyToListen") {
      this.#greet();
      return;
    }
    if (event === ERROR_EVENT && UNPLAYABLE.includes(info)) {
      this.#failed = true;
      this.#stopGreeting();
      this.reportFailure();
      return;
    }
    // Any message proves that the player is there. If it already answered before its page had loaded, it doesn't report
    // being ready again.
    if (READY_EVENTS.includes(event) || !this.controlled) {
      this.#stopGreeting();
      this.takeControl();
      this.options.onReady?.();
    }
    this.position = numberAt(info, "currentTime") ?? this.position;
    const isDelivery = DELIVERIES.includes(event);
    const video = isDelivery && fieldAt(info, "videoData");
    if (video) this.options.onVideoData?.(video);
    if (event === ERROR_EVENT) this.options.onState?.({ blocked: true });
    if (event === STATE_EVENT) this.#onPlayerState(info);
    else if (isDelivery) this.#onPlayerState(fieldAt(info, "playerState"));
  }

  protected subscribe(): void {
    this.#command("addEventListener", STATE_EVENT);
    this.#command("addEventListener", ERROR_EVENT);
  }

  protected controller(): PlayerController {
    const position = () => this.position;
    return {
      play: () => this.#command("playVideo"),
      pause: () => this.#command("pauseVideo"),
      restart: () => this.#command("seekTo", 0, true),
      seek: (seconds) => {
        this.position = seconds;
        this.#command("seekTo", seconds, true);
      },
      get position() {
        return position();
      },
    };
  }

  #onPlayerState(state: unknown): void {
    if (state === PLAYING) this.reportStart();
    if (state === PAUSED || state === ENDED) this.options.onState?.({ playing: false });
    if (state === ENDED) this.reportEnd();
  }

  #onLoad(): void {
    if (this.#failed) return;
    this.loseControl();
    this.#startGreeting();
  }

  #startGreeting(): void {
    this.#stopGreeting();
    this.#greetings = 0;
    this.#greeting = this.view.setInterval(() => this.#greet(), GREETING_PERIOD);
    this.#greet();
  }

  #greet(): void {
    if (!this.live || this.#greetings >= MAX_GREETINGS) {
      this.#stopGreeting();
      return;
    }
    this.#greetings++;
    // Until the service has answered, the frame contains an empty page of our origin, and the browser would warn about
    // the wrong target origin.
    if (this.frame.contentDocument) return;
    this.send({ event: "listening", id: this.#id, channel: CHANNEL });
  }

  #stopGreeting(): void {
    this.view.clearInterval(this.#greeting);
  }

  #command(func: string, ...args: readonly unknown[]): void {
    this.send({ event: "command", func, args, id: this.#id, channel: CHANNEL });
  }
}
