/**
 * Registers everything that the server hasn't confirmed yet: fields, details, documents, settings, waiting requests.
 * Code that ends the page or closes the account checks here first, so that nothing is lost.
 */
import { reportError } from "../../core/error-reports/index.ts";

export interface UnsavedHolder {
  /** How many changes aren't saved yet */
  count(): number;
  /**
   * How many of them are kept on this device, and will be sent the next time the account is opened. The page may be
   * closed then, but the account can't be signed out. 0 by default.
   */
  kept?(): number;
  /** Whether these are drafts. They stay on this device until the user has finished them. */
  isDraft?: boolean;
  /** Saves everything now, without the usual delay after typing. Resolves when no save is under way. */
  save(): Promise<unknown>;
  /** Keeps unsaved changes on the device. Called before the page ends without saving them. */
  keep?(): unknown;
  /** Discards unsaved changes. */
  drop(): void;
}

/** How long the user has to wait for saves at most, in milliseconds */
export const MAX_SAVE_WAIT = 5000;
/**
 * The delay before saves are repeated that didn't reach the server, in milliseconds. It doubles with each failure, up
 * to the second value.
 */
const RETRY_DELAY = { first: 3000, most: 30_000 };

export interface UnsavedOptions {
  /** Also counts changes that are kept on the device. */
  withKept?: boolean;
  /** If false, drafts don't count. */
  withDrafts?: boolean;
  /** The maximum time to wait, in milliseconds */
  longest?: number;
}

const holders = new Set<UnsavedHolder>();
let pause = RETRY_DELAY.first;
let isPlanned = false;

/** Registers a holder until the signal aborts. */
export function registerUnsaved(holder: UnsavedHolder, signal: AbortSignal): void {
  if (signal.aborted) return;
  holders.add(holder);
  signal.addEventListener("abort", () => holders.delete(holder), { once: true });
}

/** How many changes would be lost with the page */
export function unsavedCount({ withDrafts = true, withKept = false }: UnsavedOptions = {}): number {
  return [...holders]
    .filter(({ isDraft }) => withDrafts || !isDraft)
    .reduce((sum, holder) => sum + holder.count() - (withKept ? 0 : (holder.kept?.() ?? 0)), 0);
}

/** Starts all saves. This is enough when an account is closed, because they continue without its page. */
export function startSaves(): Promise<unknown> {
  const saves = [...holders]
    .filter((holder) => holder.count() > 0)
    .map(async (holder) => {
      try {
        await holder.save();
      } catch (error) {
        // The change still counts as unsaved. If one holder fails, the others continue.
        reportError(error);
      }
    });
  return Promise.all(saves);
}

/**
 * Waits until everything is saved, but not for too long. Resolves with the number of unsaved changes: 0 means that the
 * page may be closed.
 */
export async function waitForSaves({ longest = MAX_SAVE_WAIT, ...counted }: UnsavedOptions = {}): Promise<number> {
  if (!unsavedCount(counted)) return 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise((resolve) => {
    timer = setTimeout(resolve, longest);
  });
  await Promise.race([startSaves(), patience]);
  clearTimeout(timer);
  return unsavedCount(counted);
}

/** Call this when the server couldn't be reached: all saves are repeated after a while, or when the network is back. */
export function retrySavesLater(): void {
  if (isPlanned) return;
  isPlanned = true;
  const again = async () => {
    window.removeEventListener("online", again);
    clearTimeout(timer);
    isPlanned = false;
    pause = Math.min(2 * pause, RETRY_DELAY.most);
    await startSaves();
    if (!isPlanned) pause = RETRY_DELAY.first;
  };
  const timer = setTimeout(again, pause);
  window.addEventListener("online", again);
}

/** Keeps unsaved changes on the device for the next time the account is opened. */
export async function storeUnsaved(): Promise<void> {
  await Promise.allSettled([...holders].map(async (holder) => holder.keep?.()));
}

/** Discards unsaved changes after the user has agreed. */
export function discardUnsaved(): void {
  for (const holder of [...holders]) holder.drop();
}

/**
 * Calls a function when the page ends because the user has chosen to discard unsaved changes in the desktop application.
 * Browsers only ask whether to leave the page, which many confirm without reading; the changes stay on the device then.
 */
export function onUnsavedDiscarded(giveUp: () => void, signal?: AbortSignal): void {
  let wasAsked = false;
  // If everything is kept on the device, or the page wasn't used, there is no question, but the user may type until the
  // page has ended.
  const check = () => {
    wasAsked = "dovenixDesktop" in window && navigator.userActivation.hasBeenActive && unsavedCount() > 0;
  };
  window.addEventListener("beforeunload", check, { signal });
  window.addEventListener("pagehide", () => wasAsked && giveUp(), { signal });
}
