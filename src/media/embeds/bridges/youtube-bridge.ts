/** Drives YouTube's player, as its "IFrame Player API" does. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { PlayerController } from "../../types/index.ts";
import { fieldAt, numberAt } from "../message-fields.ts";
import { PlayerBridge, type PlayerBridgeOptions, type PlayerMessage } from "./player-bridge.ts";

const CHANNEL = "widget";
const STATE_EVENT = "onStateChange";
const ERROR_EVENT = "onError";
const READY_EVENTS: readonly unknown[] = ["initialDelivery", "onReady", "alreadyInitialized"];
/** Deliver what has changed, and carry everything in one record. */
const DELIVERIES: readonly unknown[] = ["initialDelivery", "infoDelivery"];

const ENDED = 0;
const PLAYING = 1;
const PAUSED = 2;
/** The video is gone, or its owner lets nobody embed it: no click helps. */
const UNPLAYABLE: readonly unknown[] = [100, 101, 150];

/** The player hears nothing before its page has loaded, so it is greeted until it answers: in milliseconds, and so many times. */
const GREETING_PERIOD = 250;
const MOST_GREETINGS = 80;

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

  protected hear(message: PlayerMessage): void {
    const { event, id, info } = message;
    // After a failure the player still says that it is ready, with nothing to play.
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
    // Whatever it says, a player that speaks is there. One that has spoken before its page had loaded doesn't introduce itself again.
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
    if (!this.live || this.#greetings >= MOST_GREETINGS) {
      this.#stopGreeting();
      return;
    }
    this.#greetings++;
    // Until the service has answered, the frame holds an empty page of ours, and the browser warns of messages to the wrong one.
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
