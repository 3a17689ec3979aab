/**
 * Keeps the rest of a double click from what lies below: its first press may have closed the dialog, menu or panel that it
 * was for. The manager page installs this.
 */

/** What everything else opens over. */
const GROUND = "#header, #bookmarkManagerScrollClip";

/** How high something lies: 0 on the ground, 1 in what opens over that, 2 in a dialog that wants its answer first. */
function heightOf({ target }: Event): number {
  if (!(target instanceof Element)) return 0;
  if (target.closest('[aria-modal="true"]')) return 2;
  return target.closest(`.floating, ${GROUND}`)?.matches(GROUND) ? 0 : 1;
}

/** Hears all presses of the page before anything else does. */
export function keepSecondPressesAbove(signal: AbortSignal): void {
  let height = 0;
  const check = (event: MouseEvent) => {
    if (event.type === "mousedown" && event.detail === 1) height = heightOf(event);
    // Clicks that the keyboard makes are counted as 0.
    if (event.detail < 2 || heightOf(event) >= height) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const type of ["mousedown", "click", "dblclick"] as const) {
    window.addEventListener(type, check, { capture: true, signal });
  }
}
