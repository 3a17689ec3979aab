/** Shows message boxes where people see them: over the overlay, which stays open meanwhile. */
import { dialog, type MessageBoxOptions, type MessageBoxReturnValue } from "electron";
import { IS_MAC } from "../core/index.ts";
import { isOnScreen, state } from "../state.ts";
import { withDialog } from "./overlay-blur-close.ts";

/**
 * An attached box belongs to the overlay if that is on screen. Others stand alone on macOS, where boxes are above all
 * windows; on Windows the overlay would cover a box that isn't its own.
 */
export function showMessageBox(options: MessageBoxOptions, { attached = false } = {}): Promise<MessageBoxReturnValue> {
  const overlay = state.mainWindow;
  const isOwned = (attached || !IS_MAC) && overlay && isOnScreen(overlay);
  return withDialog(() => (isOwned ? dialog.showMessageBox(overlay, options) : dialog.showMessageBox(options)));
}
