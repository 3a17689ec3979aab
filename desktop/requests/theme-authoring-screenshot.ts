/** Captures the manager for the tools with which themes are made. Only available in development builds. */
import { type BrowserWindow, desktopCapturer, type NativeImage } from "electron";
import type { ThemeAuthoringScreenshot } from "../../shared/desktop/index.ts";
import { IS_DEV_BUILD } from "../core/index.ts";
import { isWindowAvailable, state } from "../state.ts";

const MAX_WIDTH = 1200;
const MAX_HEIGHT = 900;

/**
 * Captures the whole native window including its background, scaled down to the limits. Returns undefined if that
 * fails.
 */
async function captureWindow(window: BrowserWindow): Promise<NativeImage | undefined> {
  const { width, height } = window.getBounds();
  const scale = Math.min(1, MAX_WIDTH / width, MAX_HEIGHT / height);
  const thumbnailSize = {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  };
  try {
    const sources = await desktopCapturer.getSources({ types: ["window"], thumbnailSize });
    const picture = sources.find(({ id }) => id === window.getMediaSourceId())?.thumbnail;
    return picture?.isEmpty() ? undefined : picture;
  } catch (error) {
    console.warn("[Dovenix Theme Authoring] The window could not be captured. Its page is captured instead.", error);
    return undefined;
  }
}

/** Captures the windowed manager if it is on screen, and otherwise the overlay. */
export async function captureThemeAuthoringScreenshot(): Promise<ThemeAuthoringScreenshot> {
  if (!IS_DEV_BUILD) throw new Error("Theme authoring capture is only available in development builds.");
  const { mainWindow, windowedWindow } = state;
  const window = isWindowAvailable(windowedWindow) && windowedWindow.isVisible() ? windowedWindow : mainWindow;
  if (!isWindowAvailable(window)) throw new Error("Theme authoring window was not available.");
  const picture = (await captureWindow(window)) ?? (await window.webContents.capturePage());
  if (picture.isEmpty()) throw new Error("Theme authoring window screenshot was not available.");
  return { mediaType: "image/png", data: picture.toDataURL(), ...picture.getSize() };
}
