/** Pulses that a hand can feel. A native host may have its own; otherwise the device vibrates, if it can. */

declare global {
  interface Window {
    /** Two kinds of hosts that play the system's selection tick; the desktop application is neither. */
    dovenixHapticsHandler?: { postMessage(message: "selection"): void };
    dovenixHapticsHost?: { selectionChanged?(): void };
  }
  interface WindowEventMap {
    /** Any page code asks for a pulse, or for one of the patterns. */
    "dovenix-interface-haptic": CustomEvent<{ pattern?: string } | null>;
  }
}

/** Milliseconds: when the further ticks follow, and the same as vibration (pulse, pause, pulse …). */
const PATTERNS: Readonly<Record<string, { ticks: number[]; vibration: number[] }>> = {
  gear: { ticks: [20, 45, 75, 110], vibration: [5, 20, 5, 25, 5, 30, 5, 35, 5] },
  double: { ticks: [35], vibration: [5, 30, 5] },
};
const PULSE = { ticks: [], vibration: [5] };

/** Plays a pattern; a single pulse for none, or for one that doesn't exist. */
export function playHaptic(pattern?: string): void {
  const { ticks, vibration } =
    (pattern !== undefined && Object.hasOwn(PATTERNS, pattern) && PATTERNS[pattern]) || PULSE;
  if (selectionTick()) for (const delay of ticks) setTimeout(selectionTick, delay);
  // Before somebody has touched the page, browsers refuse with an error in the console.
  else if (navigator.userActivation?.hasBeenActive !== false) attempt(() => navigator.vibrate?.(vibration));
}

/** The host's own tick. Answers whether there is one. */
function selectionTick(): boolean {
  const { dovenixHapticsHandler: handler, dovenixHapticsHost: host } = window;
  if (handler) attempt(() => handler.postMessage("selection"));
  else if (host?.selectionChanged) attempt(() => host.selectionChanged?.());
  else return false;
  return true;
}

/** Nobody misses a pulse. */
function attempt(play: () => unknown): void {
  try {
    play();
  } catch (error) {
    console.warn("A haptic pulse failed.", error);
  }
}
