/** The application's place in the dock of macOS: the windowed manager asks for it, and it goes when people leave the application. */
import { app } from "electron";

/** After a change, the platform hears no wish to hide it for a second. In ms */
const HEARS_AGAIN = 1100;

/** What the dock was told last. It does so only some time later. */
let isShown = false;

export function showDockIcon(): void {
  // Each time the system turns to the dock and back, which takes the keyboard for a moment.
  if (!isShown) void app.dock?.show();
  isShown = true;
}

/** Has the icon go. Windows that exist by then stay on screen when the application hides. */
export function hideDockIcon(): void {
  app.dock?.hide();
  if (isShown) {
    setTimeout(() => {
      if (!isShown) app.dock?.hide();
    }, HEARS_AGAIN);
  }
  isShown = false;
}
