/** How one panel comes into the strip: when it grows, when it shows, and how it looks until it is there. */
import { cubicBezierEase, progress } from "./easing.ts";

/**
 * How a panel enters. "ordinary": at full width, its content slides down. "sequence": it grows after the panels that were
 * added before it, then its content fades in. "instant": it is there.
 */
export type PanelMode = "ordinary" | "sequence" | "instant";

/** "reserved" keeps the place of a panel that is still being made. */
export type EntryMode = PanelMode | "reserved";

const PANEL_MODES: readonly EntryMode[] = ["ordinary", "sequence", "instant"];

/** In milliseconds. */
export const STRIP_TIMES = Object.freeze({
  /** How long each "sequence" or "reserved" panel grows. */
  growth: 75,
  /** The shortest way to a revealed panel, and the way to the row's end. */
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
  /** In unscaled pixels. */
  width: number;
  mode: EntryMode;
  /** When it begins to grow, when its content begins to show, and how long it grows; minus infinity is long ago. */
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
  /** Only "ordinary" panels move their bar. */
  barTranslateY?: number;
}

/** Throws for a mode that no panel can enter in. */
export function requirePanelMode(mode: EntryMode): void {
  if (!PANEL_MODES.includes(mode)) throw new TypeError(`Invalid panel mode: ${String(mode)}`);
}

/** How a panel looks at a moment, apart from its width. */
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

/** When a panel has come to rest. */
export function entryEnd({ contentStart, mode }: PanelEntry, reducedMotion: boolean, touch: boolean): number {
  if (reducedMotion || touch || mode === "instant" || mode === "reserved") return contentStart;
  return contentStart + (mode === "sequence" ? STRIP_TIMES.sequenceTransform : STRIP_TIMES.ordinaryEntry);
}
