/**
 * Which players play because somebody here has started them. Sessions and films that play on their own tell it; kiosks ask, since a
 * visitor who watches a film touches nothing.
 */
import { mediaRowEntries } from "./row-hooks.ts";

const inUse = new Set<object>();
const listeners = new Set<() => void>();

/** Whether somebody watches or hears what they have started. What a queue goes on with by itself doesn't count. */
export function isPlayerInUse(): boolean {
  return inUse.size > 0;
}

export function setPlayerUse(player: object, isUsed: boolean): void {
  const before = isPlayerInUse();
  if (isUsed) inUse.add(player);
  else inUse.delete(player);
  if (isPlayerInUse() !== before) for (const listener of [...listeners]) listener();
}

/** Calls back when the first use begins and when the last one ends, until the signal ends. */
export function onPlayerUse(listener: () => void, signal: AbortSignal): void {
  listeners.add(listener);
  signal.addEventListener("abort", () => listeners.delete(listener), { once: true });
}

/** Ends all that a queue could play, its sound with its picture. Details that stay open show it at rest. */
export function endPlayers(): void {
  for (const { session } of [...mediaRowEntries]) session?.endInRow();
}
