/** The time between a request to play and the sound. It ends when the sound starts, or after a timeout. */
import { PLAYER_TIMEOUT } from "../../embeds/index.ts";
import type { PlayerController } from "../../types/index.ts";

/** After pressing play, users wait no longer than this for the server's answer, in ms. */
const SERVER_TIMEOUT = 8000;

export interface PositionCheck {
  readonly abort: AbortController;
  /** The player, and its position when the request was sent */
  readonly player: PlayerController | null;
  position: number;
}

export interface StartAttemptOptions {
  /** False if the queue has continued by itself */
  byHand?: boolean;
  /** First asks the server for the account's position. */
  check?: PositionCheck | undefined;
  /** The server has answered. */
  checked?: boolean;
  /** Not set for players that can't be controlled, because nothing waits for them. */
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
    this.#timer = onTimeout && setTimeout(onTimeout, check ? SERVER_TIMEOUT : PLAYER_TIMEOUT);
  }

  end(): void {
    clearTimeout(this.#timer);
    this.check?.abort.abort();
  }
}
