/**
 * Only one window at a time converts an account: the one with this lock, from before it requests the change until the
 * conversion ends, pauses or fails. The lock is released when the page closes.
 */
import { AppState } from "../../server/state/index.ts";

let release: (() => void) | undefined;

function request(options: LockOptions): Promise<boolean> {
  const { hash } = AppState.bookmarks;
  return new Promise((resolve, reject) => {
    const holding = navigator.locks.request(`dovenix_conversion_${hash}`, options, (lock) => {
      resolve(lock !== null);
      if (!lock) return undefined;
      return new Promise<void>((end) => {
        release = end;
      });
    });
    holding.catch(reject);
  });
}

export const conversionLock = {
  /** Whether this page is converting the account or has requested a change */
  get isHeld(): boolean {
    return release !== undefined;
  },

  /** Takes the lock. Resolves with false if another window has it. */
  async take(): Promise<boolean> {
    return release !== undefined || request({ ifAvailable: true });
  },

  /** Waits until no other window has the lock, then takes it. Rejects if the signal is aborted first. */
  async wait(signal: AbortSignal): Promise<void> {
    if (!release) await request({ signal });
  },

  release(): void {
    release?.();
    release = undefined;
  },
};
