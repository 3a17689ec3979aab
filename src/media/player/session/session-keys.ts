/** Lets the system's media controls and the page's keys control a session. */
import { claimSystemMediaSession, type SystemMediaClaim } from "../../embeds/index.ts";
import { setActiveMediaSurface } from "../surface/index.ts";
import type { MediaSession } from "./media-session.ts";
import type { SystemAction } from "./session-playback.ts";

export class SessionKeys {
  readonly #session: MediaSession;
  #system: SystemMediaClaim | undefined;
  #release: (() => void) | undefined;

  constructor(session: MediaSession) {
    this.#session = session;
  }

  /** Shows the session in the system's media controls, unless it is there already. */
  claimSystem(): void {
    const session = this.#session;
    if (this.#system?.isCurrent()) return;
    this.#system?.();
    const act = (action: SystemAction) => () => session.systemAction(action);
    const handlers = {
      next: act("next"),
      previous: act("previous"),
      ...(!session.partial && { play: act("play"), pause: act("pause"), toggle: act("toggle") }),
    };
    this.#system = claimSystemMediaSession(session, handlers, session.playback.playRequested);
  }

  releaseSystem(): void {
    this.#system?.();
  }

  /** Gives the page's keys to the session. */
  bind(): void {
    const session = this.#session;
    const { playback } = session;
    this.#release?.();
    this.#release = setActiveMediaSurface({
      available: () => {
        const isKnown = playback.hasPlayed || session.resuming || session.handedOver;
        const isFree = !playback.blocked || playback.playing;
        return session.isOffered && session.valid && isKnown && playback.canToggle && isFree;
      },
      toggle: () => session.run(() => playback.toggle()),
      seekable: () => session.isForeground && playback.hasPlayed && playback.player?.seek !== undefined,
      detached: () => session.compact,
      seek: (seconds) => playback.seekBy(seconds),
    });
  }

  dispose(): void {
    this.#system?.();
    this.#release?.();
  }
}
