/**
 * A change of tracks that is still loading: the busy button, and the state that the next track's session takes over.
 */
import type { PlaybackMode } from "../../../../shared/protocol/index.ts";
import { PLAYER_TIMEOUT } from "../../embeds/index.ts";
import type { Direction, QueueEntry } from "../queue/index.ts";
import type { AccountGuard } from "../state/index.ts";
import type { FolderPinRecord } from "./folder-pin.ts";
import type { MediaSession } from "./media-session.ts";
import type { ChangeReason, SessionQueue } from "./session-queue.ts";

/** Ends once: with the next track, with a failure, or after a timeout. */
export class TrackChange {
  readonly button: ChangeReason;
  /** The session that has taken over, if the track opens in the lists */
  session: MediaSession | null = null;
  #isSettled = false;
  readonly #onEnd: () => void;
  readonly #timer: ReturnType<typeof setTimeout>;

  constructor(button: ChangeReason, onTimeout: () => void, onEnd: () => void) {
    this.button = button;
    this.#onEnd = onEnd;
    this.#timer = setTimeout(() => {
      onTimeout();
      this.finish();
    }, PLAYER_TIMEOUT);
  }

  get settled(): boolean {
    return this.#isSettled;
  }

  finish(): void {
    if (this.#isSettled) return;
    this.#isSettled = true;
    clearTimeout(this.#timer);
    this.#onEnd();
  }
}

/** The settings that a session passes on to the next one */
export interface SessionModes {
  mode: PlaybackMode;
  loop: boolean;
  providers: readonly string[];
  pinned: boolean;
  floating: boolean;
}

export interface TrackHandover {
  root: string;
  view: AccountGuard | null;
  hardwareOwnerId: number;
  id: string;
  url: string;
  /** The next track opens in the lists. */
  inline: boolean;
  modes: SessionModes;
  /** Whether it starts automatically */
  play: boolean;
  change: TrackChange | null;
  folderPin: FolderPinRecord | null;
  shuffle: SessionQueue["shuffle"];
  searchShuffle: SessionQueue["searchShuffle"];
  direction: Direction;
  history: readonly QueueEntry[];
  failed: SessionQueue["failed"];
  /** The button that has the keyboard focus, because it is removed with the bar of the previous track */
  focusedControl: string | undefined;
  /** Whether the user has requested another track, rather than the queue continuing by itself */
  byHand: boolean;
}
