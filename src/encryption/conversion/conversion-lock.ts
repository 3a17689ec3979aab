/**
 * One window at a time converts an account: the one that holds this lock, from before it posts the switch until its run ends, pauses or
 * fails. The lock ends with the page.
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
  /** Whether this page converts, or has posted a switch. */
  get isHeld(): boolean {
    return release !== undefined;
  },

  /** Takes the lock; false when another window has it. */
  async take(): Promise<boolean> {
    return release !== undefined || request({ ifAvailable: true });
  },

  /** Waits until no other window has the lock, and takes it. Rejects when the signal ends first. */
  async wait(signal: AbortSignal): Promise<void> {
    if (!release) await request({ signal });
  },

  release(): void {
    release?.();
    release = undefined;
  },
};
