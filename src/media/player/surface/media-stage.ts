/** The full-window stage: lays out player, bar and visual, and hides the bar while nobody moves. */
import type { StageVisualMode, WidgetLayout } from "../../types/index.ts";
import type { PlayerStore } from "./player-store.ts";

export interface MediaStageOptions {
  layout: WidgetLayout;
  /** Leaves the stage. */
  onExit(): void;
  /** After each layout: the box for the visual, or null. */
  onVisual(box: HTMLElement | null, animate: boolean): void;
  /** Before a layout that moves */
  onPrepare(): void;
  /** Another visual mode holds. */
  onChange(): void;
  storage?: PlayerStore | null;
}

export class MediaStage {
  readonly #options: MediaStageOptions;

  constructor(options: MediaStageOptions) {
    this.#options = options;
  }

  get active(): boolean {
    return false;
  }

  /** Whether the stage can show a visual: not beside a video. */
  get visualAvailable(): boolean {
    return false;
  }

  /** What shows, which is "off" where the visual has no room. */
  get visual(): StageVisualMode {
    return "off";
  }

  set(_active: boolean): void {}

  toggleVisual(): void {}

  toggleVisualFull(): void {}

  /** Moves the bar with the pointer. */
  drag(_phase: "start" | "move" | "end", _event: PointerEvent): void {}

  /** Puts the bar back to its own place. */
  reset(): void {}

  destroy(): void {
    this.#options.onVisual(null, false);
  }
}

/** Marks the page as settling until what plays is drawn at its new size. Called whenever the stage has begun or ended. */
export function settleStage(): void {}
