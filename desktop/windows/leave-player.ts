/** A manager is wanted while its window is the compact player: the player goes on beside a new one. */
import type { BrowserWindow } from "electron";
import { mediaWindows, releaseMediaWindow } from "../media/index.ts";
import { getWindowRelativePath } from "../pages/index.ts";
import { isWindowAvailable } from "../state.ts";

/** Frees the slot of a window that is a player now; answers the path at which its new manager opens. */
export function leavePlayer(window: BrowserWindow | undefined): string | undefined {
  if (!isWindowAvailable(window) || !mediaWindows.isCompact(window)) return undefined;
  const path = getWindowRelativePath(window);
  releaseMediaWindow(window);
  return path;
}
