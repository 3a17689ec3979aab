/**
 * Which players are playing because the user has started them. Sessions and separate videos report this. Kiosks need
 * it, because a visitor who watches a video doesn't touch anything.
 */
import { mediaRowEntries } from "./row-hooks.ts";

const inUse = new Set<object>();
const listeners = new Set<() => void>();

/**
 * Whether the user is watching or listening to something they have started. Tracks that a queue continues with don't
 * count.
 */
export function isPlayerInUse(): boolean {
  return inUse.size > 0;
}

export function setPlayerUse(player: object, isUsed: boolean): void {
  const before = isPlayerInUse();
  if (isUsed) inUse.add(player);
  else inUse.delete(player);
  if (isPlayerInUse() !== before) for (const listener of [...listeners]) listener();
}

/** Calls back when the first use begins and when the last one ends, until the signal ends it. */
export function onPlayerUse(listener: () => void, signal: AbortSignal): void {
  listeners.add(listener);
  signal.addEventListener("abort", () => listeners.delete(listener), { once: true });
}

/** Ends everything that could play, both sound and picture. Open details show their player paused. */
export function endPlayers(): void {
  for (const { session } of [...mediaRowEntries]) session?.endInRow();
}
