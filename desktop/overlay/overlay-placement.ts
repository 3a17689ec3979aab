/** The position and size of the overlay, for each size that the user can choose */
import { type Rectangle, type Size, screen } from "electron";
import type { DesktopOverlaySize } from "../../shared/desktop/index.ts";
import { IS_WINDOWS, setWindowBounds } from "../core/index.ts";
import { loadSettings } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { MANAGER_WINDOW_MIN_HEIGHT, MANAGER_WINDOW_MIN_WIDTH } from "../windows/index.ts";

const OVERLAY_CONTENT_WIDTH = 1342;
const OVERLAY_CONTENT_HEIGHT = 902;
/** The transparent margin around the content, for its shadow */
const OVERLAY_WINDOW_SHADOW_INSET = 48;
export const OVERLAY_WINDOW_WIDTH = OVERLAY_CONTENT_WIDTH + 2 * OVERLAY_WINDOW_SHADOW_INSET;
export const OVERLAY_WINDOW_HEIGHT = OVERLAY_CONTENT_HEIGHT + 2 * OVERLAY_WINDOW_SHADOW_INSET;
const OVERLAY_WINDOW_EDGE_MIN_WIDTH = 420;
const OVERLAY_WINDOW_EDGE_MIN_HEIGHT = 360;
const DESKTOP_OVERLAY_FULL_MARGIN_RATIO = 0.01;
const DESKTOP_OVERLAY_SIDEBAR_WIDTH_RATIO = 0.38;
const DESKTOP_OVERLAY_HALF_PAGE_RATIO = 0.5;
const DESKTOP_OVERLAY_LARGE_WIDTH_RATIO = 0.92;
const DESKTOP_OVERLAY_LARGE_HEIGHT_RATIO = 0.89;
const DESKTOP_OVERLAY_COMPACT_RATIO = 0.62;

const CENTER = { left: 0.5, above: 0.5 };

/** How much of the remaining screen is to the left of the overlay, and how much above it */
const ANCHORS: Record<DesktopOverlaySize, { left: number; above: number }> = {
  default: CENTER,
  compact: CENTER,
  large: CENTER,
  full: CENTER,
  "left-sidebar": { left: 0, above: 0 },
  "right-sidebar": { left: 1, above: 0 },
  "top-half": { left: 0, above: 0 },
  "bottom-half": { left: 0, above: 1 },
};

/** The minimum size of the overlay; near an edge of the screen it may be smaller. */
function overlayMinimumSize(mode: DesktopOverlaySize): Size {
  return ANCHORS[mode] === CENTER
    ? { width: MANAGER_WINDOW_MIN_WIDTH, height: MANAGER_WINDOW_MIN_HEIGHT }
    : { width: OVERLAY_WINDOW_EDGE_MIN_WIDTH, height: OVERLAY_WINDOW_EDGE_MIN_HEIGHT };
}

/** The size for a mode. It may be larger than the available area. */
function wantedSize(mode: DesktopOverlaySize, area: Size): Size {
  // With this scale, the default window just fits.
  const fit = Math.min(area.width / OVERLAY_WINDOW_WIDTH, area.height / OVERLAY_WINDOW_HEIGHT);
  const scaled = (widthRatio: number, heightRatio: number): Size => ({
    width: Math.round(OVERLAY_WINDOW_WIDTH * fit * widthRatio),
    height: Math.round(OVERLAY_WINDOW_HEIGHT * fit * heightRatio),
  });
  switch (mode) {
    case "default":
      return { width: OVERLAY_WINDOW_WIDTH, height: OVERLAY_WINDOW_HEIGHT };
    case "compact":
      return scaled(DESKTOP_OVERLAY_COMPACT_RATIO, DESKTOP_OVERLAY_COMPACT_RATIO);
    case "large":
      return scaled(DESKTOP_OVERLAY_LARGE_WIDTH_RATIO, DESKTOP_OVERLAY_LARGE_HEIGHT_RATIO);
    case "full": {
      const margin = Math.round(DESKTOP_OVERLAY_FULL_MARGIN_RATIO * Math.min(area.width, area.height));
      return { width: area.width - 2 * margin, height: area.height - 2 * margin };
    }
    case "left-sidebar":
    case "right-sidebar":
      return { width: Math.round(area.width * DESKTOP_OVERLAY_SIDEBAR_WIDTH_RATIO), height: area.height };
    case "top-half":
    case "bottom-half":
      return { width: area.width, height: Math.round(area.height * DESKTOP_OVERLAY_HALF_PAGE_RATIO) };
  }
}

/** Returns the bounds of the overlay in a work area, which is the display without task bars and menu bars. */
export function overlayBounds(mode: DesktopOverlaySize, workArea: Rectangle): Rectangle {
  const minimum = overlayMinimumSize(mode);
  const area = {
    width: Math.max(minimum.width, workArea.width),
    height: Math.max(minimum.height, workArea.height),
  };
  const wanted = wantedSize(mode, area);
  const width = Math.min(Math.max(minimum.width, wanted.width), area.width);
  const height = Math.min(Math.max(minimum.height, wanted.height), area.height);
  const { left, above } = ANCHORS[mode];
  return {
    x: Math.round(workArea.x + (workArea.width - width) * left),
    y: Math.round(workArea.y + (workArea.height - height) * above),
    width,
    height,
  };
}

/** Applies the stored size and the position on the current display to the overlay. */
export function resetOverlayWindowBounds(): void {
  const window = state.mainWindow;
  if (!isWindowAvailable(window)) return;
  if (window.isFullScreen()) window.setFullScreen(false);
  // On Windows, a transparent window counts as maximized whenever it fills its display. Unmaximizing it would then move
  // it to the primary display.
  if (!IS_WINDOWS && window.isMaximized()) window.unmaximize();
  const mode = loadSettings().desktopOverlaySize;
  const { workArea } = screen.getDisplayMatching(window.getBounds());
  const minimum = overlayMinimumSize(mode);
  window.setMinimumSize(minimum.width, minimum.height);
  setWindowBounds(window, overlayBounds(mode, workArea));
}
