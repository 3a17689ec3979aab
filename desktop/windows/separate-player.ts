/** Opens a new manager window if the old one is currently the compact player, which continues beside it. */
import type { BrowserWindow } from "electron";
import { mediaWindows, releaseMediaWindow } from "../media/index.ts";
import { getWindowRelativePath } from "../pages/index.ts";
import { isWindowAvailable } from "../state.ts";

/** Separates a player from its manager. Returns the path at which the new manager opens. */
export function separatePlayer(window: BrowserWindow | undefined): string | undefined {
  if (!isWindowAvailable(window) || !mediaWindows.isCompact(window)) return undefined;
  const path = getWindowRelativePath(window);
  releaseMediaWindow(window);
  return path;
}
