/** How large the compact player is and where it stands: the bar's height, a film above it, and room for an open menu. */
import type { Rectangle } from "electron";

/** The bar alone */
export const BAR_HEIGHT = 161;
const LEAST_WIDTH = 400;
/** What lies beside a film, on both sides together */
const MARGINS = 24;
/** What stays below an open menu */
const BELOW_MENU = 92;
const HIGHEST_MENU = 1024;
/** From the corner of the screen, at the first time */
const FROM_CORNER = 16;
const LARGEST_SIZE = 4096;

/** What a film asks of its window, in pixels; `ratio` is its width by its height. */
export interface FilmShape {
  ratio?: number | undefined;
  height?: number | undefined;
  minWidth?: number | undefined;
  minHeight?: number | undefined;
  maxWidth?: number | undefined;
  maxHeight?: number | undefined;
}

const SIZES = ["height", "minWidth", "minHeight", "maxWidth", "maxHeight"] as const;

/** The shape that a page has sent; nothing when one of its numbers makes no sense. */
export function readFilmShape(sent: unknown): FilmShape | undefined {
  if (typeof sent !== "object" || sent === null) return undefined;
  const { ratio, ...layout } = sent as Record<string, unknown>;
  const shape: FilmShape = {};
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

/** The least width of the window with this film, or without any. */
export function leastWidth(film: FilmShape | undefined): number {
  return Math.max(LEAST_WIDTH, Math.ceil(film?.minWidth ?? 0) + (film ? MARGINS : 0));
}

/** The height of a window of this width. */
function compactHeight(width: number, film: FilmShape | undefined): number {
  if (!film) return BAR_HEIGHT;
  const { height, maxHeight = LARGEST_SIZE, maxWidth = LARGEST_SIZE, minHeight = 0, ratio = 16 / 9 } = film;
  const filmHeight = height ?? Math.min(Math.min(width - MARGINS, maxWidth) / ratio, maxHeight);
  return Math.ceil(Math.max(filmHeight, minHeight)) + BAR_HEIGHT;
}

function within(start: number, size: number, from: number, room: number): number {
  return Math.round(Math.max(from, Math.min(start, from + room - size)));
}

/** Where the window stands that was left at `placement`. Its lower edge, and so the bar, stays where it is. */
export function compactBounds(placement: Rectangle, film: FilmShape | undefined, area: Rectangle): Rectangle {
  const width = Math.min(Math.max(Math.round(placement.width), leastWidth(film)), Math.max(area.width, LEAST_WIDTH));
  const height = Math.min(compactHeight(width, film), Math.max(area.height, BAR_HEIGHT));
  return {
    x: within(placement.x, width, area.x, area.width),
    y: within(placement.y + placement.height - height, height, area.y, area.height),
    width,
    height,
  };
}

/** The same window with room for a menu of this height above its bar, and how much higher that makes it. */
export function withMenuRoom(bounds: Rectangle, menu: number, area: Rectangle): { bounds: Rectangle; room: number } {
  const height = menu > 0 ? Math.max(bounds.height, Math.min(area.height, menu + BELOW_MENU)) : bounds.height;
  const room = height - bounds.height;
  return { bounds: { ...bounds, y: within(bounds.y - room, height, area.y, area.height), height }, room };
}

/** The height of a menu as a page asks for it; nothing when it can't be one. */
export function readMenuHeight(sent: unknown): number | undefined {
  return typeof sent === "number" && sent >= 0 && sent <= HIGHEST_MENU ? Math.ceil(sent) : undefined;
}

/** The lower right corner of the screen, where nobody has put the player yet. */
export function cornerPlacement(area: Rectangle): Rectangle {
  return {
    x: area.x + area.width - LEAST_WIDTH - FROM_CORNER,
    y: area.y + area.height - BAR_HEIGHT - FROM_CORNER,
    width: LEAST_WIDTH,
    height: BAR_HEIGHT,
  };
}
