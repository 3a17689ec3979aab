/** Clicks beside a dialog, on what covers the page around it. */

/**
 * Called for each click that begins on the backdrop itself. Whoever selects a text in the dialog may let go beyond its edge, and the
 * browser takes that for a click on what holds both.
 */
export function onBackdropClick(backdrop: HTMLElement, leave: () => void): void {
  let pressed: EventTarget | null = null;
  backdrop.addEventListener(
    "pointerdown",
    ({ target }) => {
      pressed = target;
    },
    { capture: true },
  );
  backdrop.addEventListener("click", ({ target }) => {
    if (target === backdrop && pressed === backdrop) leave();
  });
}
