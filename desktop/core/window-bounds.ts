/** Moves windows to displays with another scale. */
import type { BrowserWindow, Rectangle } from "electron";
import { IS_WINDOWS } from "./platform.ts";

/**
 * Sets the bounds of a window or those of its content. If the window has moved to a display with another scale, Windows
 * then also scales its new size, which a second call corrects.
 */
export function setWindowBounds(window: BrowserWindow, bounds: Rectangle, part: "window" | "content" = "window"): void {
  const set = () => (part === "content" ? window.setContentBounds(bounds) : window.setBounds(bounds));
  set();
  if (IS_WINDOWS) set();
}
