/** A track on its way: the button that shows it as busy, and what the session of the next track takes over. */
import type { PlaybackMode } from "../../../../shared/protocol/index.ts";
import { PLAYER_PATIENCE } from "../../embeds/index.ts";
import type { Direction, QueueEntry } from "../queue/index.ts";
import type { AccountGuard } from "../state/index.ts";
import type { FolderPinRecord } from "./folder-pin.ts";
import type { MediaSession } from "./media-session.ts";
import type { ChangeReason, SessionQueue } from "./session-queue.ts";

/** Ends once: with the next track, with its failure, or when nothing has come for too long. */
export class TrackChange {
  readonly button: ChangeReason;
  /** The session that has taken over, when the track opens in the lists */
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
    }, PLAYER_PATIENCE);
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

/** How a session plays, for the one that follows it. */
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
  /** Whether it begins by itself */
  play: boolean;
  change: TrackChange | null;
  folderPin: FolderPinRecord | null;
  shuffle: SessionQueue["shuffle"];
  searchShuffle: SessionQueue["searchShuffle"];
  direction: Direction;
  history: readonly QueueEntry[];
  failed: SessionQueue["failed"];
  /** The button at which somebody is who goes by keys: it goes with the bar of the track before. */
  focusedControl: string | undefined;
  /** Somebody has asked for another track; otherwise it comes by itself. */
  byHand: boolean;
}
