/** The size and position of the compact player: the height of its bar, a video above it, and space for an open menu. */
import type { Rectangle } from "electron";

/** The bar without anything else */
export const BAR_HEIGHT = 161;
const MIN_WIDTH = 400;
/** The space next to a video, left and right together */
const MARGINS = 24;
/** The space below an open menu */
const BELOW_MENU = 92;
const MAX_MENU_HEIGHT = 1024;
/** The first distance from the corner of the screen */
const FROM_CORNER = 16;
const LARGEST_SIZE = 4096;

/** What a video requires of its window, in pixels. `ratio` is width divided by height. */
export interface VideoShape {
  ratio?: number | undefined;
  height?: number | undefined;
  minWidth?: number | undefined;
  minHeight?: number | undefined;
  maxWidth?: number | undefined;
  maxHeight?: number | undefined;
}

const SIZES = ["height", "minWidth", "minHeight", "maxWidth", "maxHeight"] as const;

/** Returns the shape that a page has sent, or undefined if one of its numbers is invalid. */
export function readVideoShape(sent: unknown): VideoShape | undefined {
  if (typeof sent !== "object" || sent === null) return undefined;
  const { ratio, ...layout } = sent as Record<string, unknown>;
  const shape: VideoShape = {};
  for (const name of SIZES) {
    const size = layout[name];
    if (size === undefined || size === null) continue;
    if (typeof size !== "number" || !(size >= 0 && size <= LARGEST_SIZE)) return undefined;
    shape[name] = size;
  }
  if (ratio !== undefined && ratio !== null) {
    const [, width, height] = /^\s*(\d+(?:\.\d+)?)\s*\/\s*(\d+(?:\.\d+)?)\s*$/.exec(String(ratio)) ?? [];
    if (!(Number(width) > 0 && Number(height) > 0)) return undefined;
    shape.ratio = Number(width) / Number(height);
  }
  return shape;
}

/** Returns the minimum width of the window with this video, or without one. */
export function minWindowWidth(video: VideoShape | undefined): number {
  return Math.max(MIN_WIDTH, Math.ceil(video?.minWidth ?? 0) + (video ? MARGINS : 0));
}

/** Returns the height of a window with this width. */
function compactHeight(width: number, video: VideoShape | undefined): number {
  if (!video) return BAR_HEIGHT;
  const { height, maxHeight = LARGEST_SIZE, maxWidth = LARGEST_SIZE, minHeight = 0, ratio = 16 / 9 } = video;
  const videoHeight = height ?? Math.min(Math.min(width - MARGINS, maxWidth) / ratio, maxHeight);
  return Math.ceil(Math.max(videoHeight, minHeight)) + BAR_HEIGHT;
}

function within(start: number, size: number, from: number, room: number): number {
  return Math.round(Math.max(from, Math.min(start, from + room - size)));
}

/**
 * Returns the bounds of the window that was last at `placement`. Its lower edge, and therefore the bar, doesn't move.
 */
export function compactBounds(placement: Rectangle, video: VideoShape | undefined, area: Rectangle): Rectangle {
  const width = Math.min(Math.max(Math.round(placement.width), minWindowWidth(video)), Math.max(area.width, MIN_WIDTH));
  const height = Math.min(compactHeight(width, video), Math.max(area.height, BAR_HEIGHT));
  return {
    x: within(placement.x, width, area.x, area.width),
    y: within(placement.y + placement.height - height, height, area.y, area.height),
    width,
    height,
  };
}

/** Returns the bounds with space for a menu of this height above the bar, and how much the height has increased. */
export function withMenuRoom(bounds: Rectangle, menu: number, area: Rectangle): { bounds: Rectangle; room: number } {
  const height = menu > 0 ? Math.max(bounds.height, Math.min(area.height, menu + BELOW_MENU)) : bounds.height;
  const room = height - bounds.height;
  return { bounds: { ...bounds, y: within(bounds.y - room, height, area.y, area.height), height }, room };
}

/** Returns the height of a menu that a page has sent, or undefined if it is invalid. */
export function readMenuHeight(sent: unknown): number | undefined {
  return typeof sent === "number" && sent >= 0 && sent <= MAX_MENU_HEIGHT ? Math.ceil(sent) : undefined;
}

/** Returns a position in the lower right corner of the screen, for when the user hasn't moved the player yet. */
export function cornerPlacement(area: Rectangle): Rectangle {
  return {
    x: area.x + area.width - MIN_WIDTH - FROM_CORNER,
    y: area.y + area.height - BAR_HEIGHT - FROM_CORNER,
    width: MIN_WIDTH,
    height: BAR_HEIGHT,
  };
}
