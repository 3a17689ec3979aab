/**
 * Ignores the second press of a double click if the first one has closed a dialog, menu or panel, because it would
 * otherwise reach the elements below. It is also ignored if the first one has opened a dialog, because it could confirm
 * a question that the user hasn't read, or if it has moved the text field that was pressed. The second tap of a finger
 * is also ignored if the first one has brought another panel to its place. Installed by the manager page.
 */

/** Everything else opens above these elements */
const GROUND = "#header, #bookmarkManagerScrollClip";

/** Returns the modal dialog that contains an element. */
function dialogOf({ target }: Event): Element | null {
  return target instanceof Element ? target.closest('[aria-modal="true"], dialog') : null;
}

/** Returns the layer of an element: 0 for the page, 1 for everything that opens above it, 2 for modal dialogs. */
function heightOf(event: Event): number {
  const { target } = event;
  if (!(target instanceof Element)) return 0;
  if (dialogOf(event)) return 2;
  return target.closest(`.floating, ${GROUND}`)?.matches(GROUND) ? 0 : 1;
}

function panelOf({ target }: Event): Element | null {
  return target instanceof Element ? target.closest(".menuList") : null;
}

/** Receives all presses in the page before any other listener. */
export function ignoreStraySecondClicks(signal: AbortSignal): void {
  let height = 0;
  let dialog: Element | null = null;
  let panel: Element | null = null;
  let field: EventTarget | null = null;
  let isTap = false;
  const check = (event: MouseEvent) => {
    if (event.type === "mousedown" && event.detail === 1) {
      height = heightOf(event);
      dialog = dialogOf(event);
      panel = panelOf(event);
      field = event.target instanceof Element && event.target.matches("input, textarea") ? event.target : null;
    }
    // Clicks caused by the keyboard have a `detail` of 0.
    if (event.detail < 2) return;
    // The second click of a mouse counts for the row that has moved away: see `installDoubleClickDetector`.
    const isInPlace = (!isTap || panelOf(event) === panel) && (!field || event.target === field);
    if (isInPlace && heightOf(event) >= height && dialogOf(event) === dialog) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const noteTap = ({ pointerType }: PointerEvent) => {
    isTap = pointerType === "touch";
  };
  window.addEventListener("pointerdown", noteTap, { capture: true, signal });
  for (const type of ["mousedown", "click", "dblclick"] as const) {
    window.addEventListener(type, check, { capture: true, signal });
  }
}
