/** Shows message boxes above the overlay, which stays open in the meantime. */
import { dialog, type MessageBoxOptions, type MessageBoxReturnValue } from "electron";
import { IS_MAC } from "../core/index.ts";
import { isOnScreen, state } from "../state.ts";
import { withDialog } from "./overlay-blur-close.ts";

/**
 * With `attached`, the box belongs to the overlay if that is visible. Other boxes are independent on macOS, where they
 * are above all windows; on Windows, the overlay would cover them.
 */
export function showMessageBox(options: MessageBoxOptions, { attached = false } = {}): Promise<MessageBoxReturnValue> {
  const overlay = state.mainWindow;
  const isOwned = (attached || !IS_MAC) && overlay && isOnScreen(overlay);
  return withDialog(() => (isOwned ? dialog.showMessageBox(overlay, options) : dialog.showMessageBox(options)));
}
