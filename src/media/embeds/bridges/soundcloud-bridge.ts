/** Controls SoundCloud's player through its "Widget API". */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { MediaAttribution, PlayerController } from "../../types/index.ts";
import { fieldAt, numberAt } from "../message-fields.ts";
import { creditText, serviceAddress } from "./credit-fields.ts";
import { PlayerBridge, type PlayerBridgeOptions, type PlayerMessage } from "./player-bridge.ts";

const EVENTS = ["play", "pause", "playProgress", "finish", "error"];
const SITE_HOSTS = ["soundcloud.com", "www.soundcloud.com"];

export class SoundCloudBridge extends PlayerBridge {
  /** A failure is reported once, until something plays. */
  #failed = false;
  /**
   * Playing has been requested. The player reports "play" before it actually plays, so only progress confirms the
   * start.
   */
  #startsSoon: boolean;
  /**
   * Length of the list, taken from the answer to "getSounds". While it is 0, no end is reported.
   */
  #sounds = 0;
  /**
   * Undefined from each call of `#onPlay` until the player answers, so an old index can't pass for
   * the last one.
   */
  #soundIndex: number | undefined;

  constructor(frame: HTMLIFrameElement, options: PlayerBridgeOptions, view: Window) {
    super(frame, embedOrigin("soundcloud"), options, view);
    this.#startsSoon = options.autoplay === true;
  }

  /**
   * An answer carries the name of the call that asked for it, so events and answers both arrive
   * here and are told apart by `method`.
   */
  protected handleMessage({ method, value }: PlayerMessage): void {
    if (method === "error") {
      if (this.#failed) return;
      this.#failed = true;
      // Without a start, `reportEnd` stays silent, and the next progress counts as a new start
      // even if nobody has called `play`.
      this.started = false;
      this.reportFailure();
      return;
    }
    if (method === "ready") {
      this.takeControl();
      this.options.onReady?.();
    }
    const before = this.position;
    const milliseconds = numberAt(value, "currentPosition");
    if (milliseconds !== null) this.position = milliseconds / 1000;

    if (method === "pause") this.options.onState?.({ playing: false });
    if (method === "getSounds" && Array.isArray(value)) this.#sounds = value.length;
    if (method === "getCurrentSoundIndex" && Number.isInteger(value)) this.#soundIndex = value as number;
    if (method === "getCurrentSound") this.options.onState?.({ attribution: creditOf(value) });
    // Progress only counts if the position grows: after 4.8 seconds, a report of 5000 ms does.
    // Late progress after a pause starts nothing, because `started` is still true and
    // `#startsSoon` is false.
    const advances = method === "playProgress" && this.position > before;
    if (method === "play" || (advances && (this.#startsSoon || !this.started))) this.#onPlay(advances);
    // A list continues by itself. It ends after its last sound.
    if (method === "finish" && this.#sounds > 0 && this.#soundIndex === this.#sounds - 1 && !this.#startsSoon) {
      // Of three sounds, only the one with index 2 gets here. A requested start that hasn't been
      // confirmed yet also prevents the end.
      this.reportEnd();
    }
  }

  protected subscribe(): void {
    for (const event of EVENTS) this.#call("addEventListener", event);
    this.#call("getSounds");
    this.#call("getCurrentSound");
  }

  protected controller(): PlayerController {
    const position = () => this.position;
    return {
      play: () => {
        this.#failed = false;
        this.#startsSoon = true;
        this.#call("play");
      },
      pause: () => this.#call("pause"),
      restart: () => this.#call("seekTo", 0),
      seek: (seconds) => {
        // Set at once, so that later progress is compared with the target. After a jump from 90
        // back to 10 seconds, 10.2 would otherwise not count as an advance.
        this.position = seconds;
        this.#call("seekTo", Math.round(seconds * 1000));
      },
      get position() {
        return position();
      },
    };
  }

  #onPlay(advances: boolean): void {
    this.#failed = false;
    // A "play" event after a request only refreshes the data about the sound. The start is
    // reported with the first progress.
    if (advances || !this.#startsSoon) {
      this.#startsSoon = false;
      this.reportStart();
    }
    // The current sound may have changed.
    this.#soundIndex = undefined;
    this.#call("getCurrentSoundIndex");
    this.#call("getCurrentSound");
  }

  #call(method: string, value: unknown = null): void {
    this.send({ method, value });
  }
}

/**
 * Title, creator and address are all required, otherwise there is no credit. Only the creator's
 * address may be missing.
 */
function creditOf(sound: unknown): MediaAttribution | null {
  const title = creditText(fieldAt(sound, "title"));
  const creator = creditText(fieldAt(sound, "user", "username"));
  const url = serviceAddress(fieldAt(sound, "permalink_url"), SITE_HOSTS)?.href;
  if (!title || !creator || !url) return null;
  const creatorUrl = serviceAddress(fieldAt(sound, "user", "permalink_url"), SITE_HOSTS)?.href ?? null;
  return { title, creator, url, creatorUrl };
}
