/**
 * Who holds words or changes that the server hasn't confirmed yet: fields, details, documents, settings, waiting requests.
 * Whoever is about to end the page or to leave the account asks here first, so that nothing of it gets lost.
 */
import { reportError } from "../../core/error-reports/index.ts";

export interface UnsavedHolder {
  /** How many things are left to save. */
  count(): number;
  /**
   * How many of them lie on this device and go out at the account's next start: the page may go without them, but nobody signs
   * out. None unless given.
   */
  kept?(): number;
  /** Starts their saves at once, without the pauses that people get for typing on. Resolves when none is under way. */
  save(): Promise<unknown>;
  /** Puts what is left where the account's next start finds it: nobody is signed in here any more. */
  keep?(): unknown;
  /** Gives up what is left. */
  drop(): void;
}

/** How long people wait for their words at most, in milliseconds. */
export const LONGEST_WAIT = 5000;
/** How soon saves that didn't reach the server start again. Each time that fails doubles it, up to the second figure. */
const AGAIN_AFTER = { first: 3000, most: 30_000 };

export interface UnsavedOptions {
  /** Counts what lies on the device as well. */
  withKept?: boolean;
  /** In milliseconds. */
  longest?: number;
}

const holders = new Set<UnsavedHolder>();
let pause = AGAIN_AFTER.first;
let isPlanned = false;

/** Counts a holder in until the signal ends. */
export function registerUnsaved(holder: UnsavedHolder, signal: AbortSignal): void {
  if (signal.aborted) return;
  holders.add(holder);
  signal.addEventListener("abort", () => holders.delete(holder), { once: true });
}

/** How many things would go with the page. */
export function unsavedCount({ withKept = false }: UnsavedOptions = {}): number {
  return [...holders].reduce((sum, holder) => sum + holder.count() - (withKept ? 0 : (holder.kept?.() ?? 0)), 0);
}

/** Starts all saves. Leaving an account does no more: they go on without its page. */
export function startSaves(): Promise<unknown> {
  const saves = [...holders]
    .filter((holder) => holder.count() > 0)
    .map(async (holder) => {
      try {
        await holder.save();
      } catch (error) {
        // What wasn't saved still counts; a holder that fails keeps no other one back.
        reportError(error);
      }
    });
  return Promise.all(saves);
}

/**
 * Waits until everything is saved, but no longer than that takes people's patience. Answers how many things are left: 0 means
 * that the page may go.
 */
export async function settleUnsaved({ longest = LONGEST_WAIT, withKept }: UnsavedOptions = {}): Promise<number> {
  if (!unsavedCount({ withKept })) return 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise((resolve) => {
    timer = setTimeout(resolve, longest);
  });
  await Promise.race([startSaves(), patience]);
  clearTimeout(timer);
  return unsavedCount({ withKept });
}

/** Whoever hasn't reached the server says so here: all saves start again in a while, or with the network. */
export function saveAgainLater(): void {
  if (isPlanned) return;
  isPlanned = true;
  const again = async () => {
    window.removeEventListener("online", again);
    clearTimeout(timer);
    isPlanned = false;
    pause = Math.min(2 * pause, AGAIN_AFTER.most);
    await startSaves();
    if (!isPlanned) pause = AGAIN_AFTER.first;
  };
  const timer = setTimeout(again, pause);
  window.addEventListener("online", again);
}

/** Puts on the device what can wait there for the account's next start. */
export async function keepUnsaved(): Promise<void> {
  await Promise.allSettled([...holders].map(async (holder) => holder.keep?.()));
}

/** Gives up what is left, as somebody has decided who was told of it. */
export function dropUnsaved(): void {
  for (const holder of [...holders]) holder.drop();
}

/**
 * Calls back when the page ends and its people were asked before: they have let go of what wasn't saved. Phones end pages without a
 * question, and every browser those that nobody has touched; there it stays on the device.
 */
export function onLetGo(giveUp: () => void, signal?: AbortSignal): void {
  let wasAsked = false;
  window.addEventListener("beforeunload", () => (wasAsked = navigator.userActivation.hasBeenActive), { signal });
  window.addEventListener("pagehide", () => wasAsked && giveUp(), { signal });
}
