/** Handles clicks outside a dialog, on its backdrop. */

/**
 * Calls a function for each click that starts on the backdrop itself. If the user selects text in the dialog and
 * releases the button outside, the browser also reports a click on the backdrop; that one doesn't count. Neither does
 * the second click of a double click, because the first one may have opened the dialog.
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
  backdrop.addEventListener("click", ({ detail, target }) => {
    if (target === backdrop && pressed === backdrop && detail !== 2) leave();
  });
}
