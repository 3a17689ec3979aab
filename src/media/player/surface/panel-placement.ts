/**
 * Calculates the position of the floating player: its initial position, its minimum size, and the nearest position that
 * covers nothing else.
 */

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The strip above the player, which is part of the panel's height */
export const PANEL_STRIP = 44;

const MARGIN = 12;
/** The distance between the panel and the obstacles it avoids */
const DISTANCE = 8;
/** The initial distance to the right edge, and to the lower one, leaving room for the controls */
const FIRST_RIGHT = 16;
const FIRST_BOTTOM = 100;
const FIRST_WIDTH = 356;

export interface PanelSizes {
  minWidth: number;
  /** The minimum height of the player alone */
  minHeight: number;
  fixedHeight?: number | undefined;
  /** Width divided by height, so that the whole picture is visible initially */
  ratio?: number | undefined;
}

/** Parses a stored position; null if it is invalid. */
export function parsePlacement(text: string | null): Box | null {
  const stored = JSON.parse(text ?? "null") as Partial<Box> | null;
  const { height, width, x, y } = stored ?? {};
  if (![x, y, width, height].every(Number.isFinite) || width! <= 0 || height! <= 0) return null;
  return { x: x!, y: y!, width: width!, height: height! };
}

export function firstPlacement({ fixedHeight, minHeight, minWidth, ratio }: PanelSizes, area: Box): Box {
  const width = Math.max(FIRST_WIDTH, minWidth);
  const height = fixedHeight ?? Math.max(minHeight, ratio ? Math.round(width / ratio) : 0);
  return {
    x: area.width - width - FIRST_RIGHT,
    y: area.height - height - FIRST_BOTTOM,
    width,
    height: height + PANEL_STRIP,
  };
}

export function hasRoom({ minHeight, minWidth }: PanelSizes, area: Box): boolean {
  return area.width >= minWidth + 2 * MARGIN && area.height >= minHeight + PANEL_STRIP + 2 * MARGIN;
}

/** Enlarges a position to the minimum size of the player. */
export function withMinimumSize(placement: Box, { fixedHeight, minHeight, minWidth }: PanelSizes): Box {
  const least = minHeight + PANEL_STRIP;
  return {
    ...placement,
    width: Math.max(minWidth, placement.width),
    height: fixedHeight === undefined ? Math.max(least, placement.height) : fixedHeight + PANEL_STRIP,
  };
}

function overlap(a: Box, b: Box): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return width > 0 && height > 0 ? width * height : 0;
}

/**
 * The wanted position, or a nearby one that covers as little of the obstacles as possible. Obstacles are relative to
 * the area's corner.
 */
export function avoidObstacles(wanted: Box, obstacles: readonly Box[], area: Pick<Box, "width" | "height">): Box {
  const width = Math.min(wanted.width, area.width - 2 * MARGIN);
  const height = Math.min(wanted.height, area.height - 2 * MARGIN);
  const right = area.width - width - MARGIN;
  const bottom = area.height - height - MARGIN;
  const at = (x: number, y: number): Box => ({
    x: Math.max(MARGIN, Math.min(x, right)),
    y: Math.max(MARGIN, Math.min(y, bottom)),
    width,
    height,
  });
  const covered = (box: Box) => obstacles.reduce((sum, obstacle) => sum + overlap(box, obstacle), 0);

  const start = at(wanted.x, wanted.y);
  let best = { box: start, covered: covered(start), distance: 0 };
  if (!best.covered) return start;
  const candidates = obstacles.flatMap((obstacle) => [
    at(start.x, obstacle.y - height - DISTANCE),
    at(start.x, obstacle.y + obstacle.height + DISTANCE),
    at(obstacle.x - width - DISTANCE, start.y),
    at(obstacle.x + obstacle.width + DISTANCE, start.y),
  ]);
  candidates.push(at(MARGIN, MARGIN), at(MARGIN, bottom), at(right, MARGIN), at(right, bottom));
  for (const box of candidates) {
    const next = { box, covered: covered(box), distance: Math.hypot(box.x - start.x, box.y - start.y) };
    const isNearer = next.covered === best.covered && next.distance < best.distance;
    if (next.covered < best.covered || isNearer) best = next;
  }
  return best.box;
}
