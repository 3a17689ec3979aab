/** The time between the wish to play and the sound. It ends with either, or when nothing has come for too long. */
import { PLAYER_PATIENCE } from "../../embeds/index.ts";
import type { PlayerController } from "../../types/index.ts";

/** People who have pressed play wait no longer for the account's answer. In ms */
const ANSWERED_WITHIN = 8000;

export interface PositionCheck {
  readonly abort: AbortController;
  /** The player, and where it stood when the question went out */
  readonly player: PlayerController | null;
  position: number;
}

export interface StartAttemptOptions {
  /** What has failed already on the way to this track */
  skipped?: ReadonlySet<string> | undefined;
  /** The account is asked first where its player was. */
  check?: PositionCheck | undefined;
  /** The account has answered. */
  checked?: boolean;
  /** Nobody waits for players that can't be driven. */
  onTimeout?: (() => void) | undefined;
}

export class StartAttempt {
  readonly skipped: ReadonlySet<string>;
  readonly check: PositionCheck | undefined;
  readonly checked: boolean;
  readonly #timer: ReturnType<typeof setTimeout> | undefined;

  constructor({ check, checked = false, onTimeout, skipped = new Set() }: StartAttemptOptions) {
    this.skipped = skipped;
    this.check = check;
    this.checked = checked;
    this.#timer = onTimeout && setTimeout(onTimeout, check ? ANSWERED_WITHIN : PLAYER_PATIENCE);
  }

  end(): void {
    clearTimeout(this.#timer);
    this.check?.abort.abort();
  }
}
