/** The icon in the dock of macOS. It is only shown while the windowed manager is open. */
import { app } from "electron";

/** After a change, the system ignores requests to hide the icon for a second. In milliseconds */
const REPEAT_DELAY = 1100;

/** The last request; the dock follows only some time later. */
let isShown = false;

export function showDockIcon(): void {
  // Every call makes the system switch to the dock and back, which briefly takes the focus.
  if (!isShown) void app.dock?.show();
  isShown = true;
}

/** Hides the icon. Existing windows then stay visible when the application hides. */
export function hideDockIcon(): void {
  app.dock?.hide();
  if (isShown) {
    setTimeout(() => {
      if (!isShown) app.dock?.hide();
    }, REPEAT_DELAY);
  }
  isShown = false;
}
