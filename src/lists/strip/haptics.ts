/** Haptic feedback. An app that shows the page can provide its own. Otherwise, the device vibrates if it can. */

declare global {
  interface Window {
    /** Two kinds of apps that play the system's selection feedback. The desktop application provides neither. */
    dovenixHapticsHandler?: { postMessage(message: "selection"): void };
    dovenixHapticsHost?: { selectionChanged?(): void };
  }
  interface WindowEventMap {
    /** Dispatched by page code for a single pulse, or for one of the patterns */
    "dovenix-interface-haptic": CustomEvent<{ pattern?: string } | null>;
  }
}

/** In milliseconds: the delays of the additional ticks, and the corresponding vibration (pulse, pause, pulse …) */
const PATTERNS: Readonly<Record<string, { ticks: number[]; vibration: number[] }>> = {
  gear: { ticks: [20, 45, 75, 110], vibration: [5, 20, 5, 25, 5, 30, 5, 35, 5] },
  double: { ticks: [35], vibration: [5, 30, 5] },
};
const PULSE = { ticks: [], vibration: [5] };

/** Plays a pattern. Plays a single pulse if the pattern is missing or unknown. */
export function playHaptic(pattern?: string): void {
  const { ticks, vibration } =
    (pattern !== undefined && Object.hasOwn(PATTERNS, pattern) && PATTERNS[pattern]) || PULSE;
  if (selectionTick()) for (const delay of ticks) setTimeout(selectionTick, delay);
  // Before the first interaction with the page, browsers refuse this and log an error.
  else if (navigator.userActivation?.hasBeenActive !== false) attempt(() => navigator.vibrate?.(vibration));
}

/** Plays the selection feedback of the app that shows this page. Returns false if it has none. */
function selectionTick(): boolean {
  const { dovenixHapticsHandler: handler, dovenixHapticsHost: host } = window;
  if (handler) attempt(() => handler.postMessage("selection"));
  else if (host?.selectionChanged) attempt(() => host.selectionChanged?.());
  else return false;
  return true;
}

/** A missing vibration doesn't matter. */
function attempt(play: () => unknown): void {
  try {
    play();
  } catch (error) {
    console.warn("A haptic pulse failed.", error);
  }
}
