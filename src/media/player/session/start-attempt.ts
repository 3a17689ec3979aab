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
  /** False when the queue has come here by itself */
  byHand?: boolean;
  /** The account is asked first where its player was. */
  check?: PositionCheck | undefined;
  /** The account has answered. */
  checked?: boolean;
  /** Nobody waits for players that can't be driven. */
  onTimeout?: (() => void) | undefined;
}

export class StartAttempt {
  readonly byHand: boolean;
  readonly check: PositionCheck | undefined;
  readonly checked: boolean;
  readonly #timer: ReturnType<typeof setTimeout> | undefined;

  constructor({ byHand = true, check, checked = false, onTimeout }: StartAttemptOptions) {
    this.byHand = byHand;
    this.check = check;
    this.checked = checked;
    this.#timer = onTimeout && setTimeout(onTimeout, check ? ANSWERED_WITHIN : PLAYER_PATIENCE);
  }

  end(): void {
    clearTimeout(this.#timer);
    this.check?.abort.abort();
  }
}
