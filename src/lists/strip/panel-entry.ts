/** How a panel enters the strip: when it grows, when its content appears, and how it looks until then */
import { cubicBezierEase, progress } from "./easing.ts";

/**
 * How a panel enters. "ordinary": at full width, its content slides down. "sequence": it grows after the panels that
 * were added before it, then its content fades in. "instant": without an animation.
 */
export type PanelMode = "ordinary" | "sequence" | "instant";

/** "reserved" keeps room for a panel that is still being created. */
export type EntryMode = PanelMode | "reserved";

const PANEL_MODES: readonly EntryMode[] = ["ordinary", "sequence", "instant"];

/** In milliseconds */
export const STRIP_TIMES = Object.freeze({
  /** How long each "sequence" or "reserved" panel grows */
  growth: 75,
  /** The minimum time for scrolling to a panel, and the time for scrolling to the row's end */
  reveal: 360,
  ordinaryEntry: 1000,
  sequenceTransform: 1350,
  sequenceOpacityDelay: 200,
  sequenceOpacity: 1000,
  barDelay: 700,
  barOpacity: 450,
});

export interface PanelEntry {
  readonly id: string;
  /** In pixels, without the zoom */
  width: number;
  mode: EntryMode;
  /**
   * When the panel starts to grow, when its content starts to appear, and how long it grows. Minus infinity means long
   * ago.
   */
  start: number;
  contentStart: number;
  duration: number;
}

export interface PanelAppearance {
  visible: boolean;
  opacity: number;
  translateY: number;
  scale: number;
  barOpacity: number;
  /** Only set for "ordinary" panels, whose bar moves as well */
  barTranslateY?: number;
}

/** Throws if a panel can't enter in this mode. */
export function requirePanelMode(mode: EntryMode): void {
  if (!PANEL_MODES.includes(mode)) throw new TypeError(`Invalid panel mode: ${String(mode)}`);
}

/** Returns how a panel looks at a moment, apart from its width. */
export function panelEntryAppearance(
  entry: PanelEntry,
  now: number,
  reducedMotion: boolean,
  touch: boolean,
): PanelAppearance {
  const { contentStart, mode } = entry;
  const there = { visible: true, opacity: 1, translateY: 0, scale: 1, barOpacity: 1 };
  if (reducedMotion || mode === "instant" || mode === "reserved") return there;
  const elapsed = now - contentStart;
  if (elapsed < 0) return { visible: false, opacity: 0, translateY: 0, scale: 1, barOpacity: 0 };
  if (touch) return there;

  if (mode === "sequence") {
    const slide = cubicBezierEase(progress(elapsed, STRIP_TIMES.sequenceTransform), 0.16, 1, 0.3, 1);
    const fade = (delay: number, duration: number) =>
      cubicBezierEase(progress(elapsed - delay, duration), 0.25, 1, 0.3, 1);
    return {
      visible: true,
      opacity: fade(STRIP_TIMES.sequenceOpacityDelay, STRIP_TIMES.sequenceOpacity),
      translateY: -18 * (1 - slide),
      scale: 0.99 + 0.01 * slide,
      barOpacity: fade(STRIP_TIMES.barDelay, STRIP_TIMES.barOpacity),
    };
  }
  const slide = cubicBezierEase(progress(elapsed, STRIP_TIMES.ordinaryEntry), 0.075, 0.82, 0.165, 1);
  const translateY = -40 * (1 - slide);
  return { visible: true, opacity: slide, translateY, barTranslateY: translateY, scale: 1, barOpacity: 1 };
}

/** Returns when a panel's entry animation ends. */
export function entryEnd({ contentStart, mode }: PanelEntry, reducedMotion: boolean, touch: boolean): number {
  if (reducedMotion || touch || mode === "instant" || mode === "reserved") return contentStart;
  return contentStart + (mode === "sequence" ? STRIP_TIMES.sequenceTransform : STRIP_TIMES.ordinaryEntry);
}
