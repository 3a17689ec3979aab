/** Calculates the layout of the full-window stage. */
import type { FillSize, StageVisualMode, WidgetLayout } from "../../types/index.ts";
import type { Box } from "./panel-placement.ts";

/** Lengths in px, times in ms */
export const STAGE_LAYOUT = {
  move: 450,
  /** The strip above the player */
  header: 44,
  /** The two rows of the controls bar */
  identity: 37,
  transport: 56,
  gap: 16,
  margin: 16,
  /** The player's fraction of the window's width */
  share: 0.6,
  maxWidth: 1280,
  minBar: 416,
  maxBar: 640,
  /** The space for a video's own controls */
  providerControls: 80,
  /** After this time without pointer movements, the bar is hidden. */
  idle: 3000,
  settle: 250,
  settleLimit: 2000,
  visualRatio: 16 / 9,
  minVisual: 160,
} as const;

const { gap, header, identity, margin, transport } = STAGE_LAYOUT;
export const BAR_HEIGHT = identity + transport;

/** The center of the bar, as fractions of the window */
export interface StageBarPosition {
  x: number;
  y: number;
}

export interface StageLayout {
  /** The strip with the player below it */
  surface: Box;
  /** Whether the player fills the window */
  fill: boolean;
  visual: Box | null;
  bar: Omit<Box, "height">;
}

/** Width divided by height, from a text such as "16/9" */
export function ratioOf(text: string | undefined): number | undefined {
  const numbers = text?.split("/").map(Number) ?? [];
  const isRatio = numbers.length === 2 && numbers.every((number) => Number.isFinite(number) && number > 0);
  return isRatio ? numbers[0]! / numbers[1]! : undefined;
}

export function computeStageLayout(
  window: FillSize,
  layout: Partial<WidgetLayout>,
  position: StageBarPosition | null,
  mode: StageVisualMode = "off",
): StageLayout {
  if (layout.shape === "video") {
    const width = Math.round(Math.min(window.width - 2 * margin, STAGE_LAYOUT.maxBar));
    const y = window.height - margin - STAGE_LAYOUT.providerControls - BAR_HEIGHT;
    const surface = { x: 0, y: 0, ...window };
    return { surface, fill: true, visual: null, bar: placeBar(window, width, y, position) };
  }
  if (mode === "full") {
    return { ...computeStageLayout(window, layout, position), visual: { x: 0, y: 0, ...window } };
  }

  const { height, width } = playerSize(window, layout, mode === "above");
  const content = gap + header + height + gap + BAR_HEIGHT;
  const room = window.height - 2 * margin - content;
  const visualHeight = mode === "above" ? Math.floor(Math.min(width / STAGE_LAYOUT.visualRatio, room)) : 0;
  const x = Math.round((window.width - width) / 2);
  const hasVisual = visualHeight >= STAGE_LAYOUT.minVisual;
  const top = Math.round(Math.max(margin, (window.height - visualHeight - content) / 2));
  // Without a visualizer, the player is centered at two thirds of the window, unless the bar needs the room below it.
  const lowest = window.height - margin - BAR_HEIGHT - gap - height;
  const playerTop = hasVisual
    ? top + visualHeight + gap + header
    : Math.round(Math.max(margin + header, Math.min((2 * window.height) / 3 - height / 2, lowest)));

  const { maxBar, minBar } = STAGE_LAYOUT;
  const barWidth = Math.round(Math.min(window.width - 2 * margin, Math.max(minBar, Math.min(width, maxBar))));
  return {
    surface: { x, y: playerTop - header, width, height: height + header },
    fill: false,
    visual: hasVisual ? { x, y: top, width, height: visualHeight } : null,
    bar: placeBar(window, barWidth, playerTop + height + gap, position),
  };
}

function playerSize(window: FillSize, layout: Partial<WidgetLayout>, hasVisual: boolean): FillSize {
  const { height: fixed, maxWidth = Number.POSITIVE_INFINITY, minHeight = 0, minWidth = 0 } = layout;
  const ratio = ratioOf(layout.ratio);
  const heightFor = (width: number) => Math.max(minHeight, fixed ?? (ratio ? width / ratio : 0));
  const widest = Math.min(
    window.width * STAGE_LAYOUT.share,
    STAGE_LAYOUT.maxWidth,
    maxWidth,
    window.width - 2 * margin,
  );
  let width = Math.max(minWidth, widest);
  const visual = hasVisual ? STAGE_LAYOUT.minVisual + gap : 0;
  const room = window.height - 2 * margin - header - gap - BAR_HEIGHT - visual;
  if (ratio && fixed === undefined && heightFor(width) > room) width = Math.max(minWidth, room * ratio);
  return { width: Math.round(width), height: Math.round(heightFor(width)) };
}

function placeBar(
  window: FillSize,
  width: number,
  ownTop: number,
  position: StageBarPosition | null,
): StageLayout["bar"] {
  const x = (position ? position.x * window.width : window.width / 2) - width / 2;
  const y = position ? position.y * window.height - BAR_HEIGHT / 2 : ownTop;
  return {
    x: Math.round(Math.max(margin, Math.min(x, window.width - width - margin))),
    y: Math.round(Math.max(margin, Math.min(y, window.height - BAR_HEIGHT - margin))),
    width,
  };
}
