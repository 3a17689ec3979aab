/** Reports when the row moves from one panel to the next, so that the device can vibrate. */
import { clamp } from "./easing.ts";
import { centeringLeft, type LaidOutPanel, type PanelStripFrame } from "./panel-strip-motion.ts";

export class SnapDetentTicker {
  private readonly onTick: () => void;
  private previous: PanelStripFrame | null = null;
  /** The panel of the last tick, or the one where the row started */
  private lastId: string | null = null;

  constructor(onTick: () => void) {
    this.onTick = onTick;
  }

  /** Checks a frame that the strip has drawn. */
  update(frame: PanelStripFrame | null | undefined, enabled: boolean): void {
    const candidates = (enabled && frame?.scale === 1 && frame.panels.filter(isVisible)) || [];
    if (!frame || !candidates.length) {
      this.reset();
      return;
    }
    const center = (panel: LaidOutPanel) => clamp(centeringLeft(panel, frame), 0, frame.maximum);
    const distance = (panel: LaidOutPanel) => Math.abs(center(panel) - frame.left);
    const nearest = candidates.reduce((best, panel) => (distance(panel) < distance(best) ? panel : best));

    const { previous } = this;
    this.previous = frame;
    if (!previous || hasMoved(previous, frame, candidates)) {
      this.lastId = nearest.id;
      return;
    }

    const direction = Math.sign(frame.left - previous.left);
    const passed = candidates.slice(1).flatMap((panel, index) => {
      const before = candidates[index]!;
      const border = (center(before) + center(panel)) / 2;
      const isPassed = (border - previous.left) * direction >= 0 && (border - frame.left) * direction <= 0;
      return direction && isPassed ? [direction > 0 ? panel : before] : [];
    });
    for (const panel of direction > 0 ? passed : passed.reverse()) this.tick(panel);

    const rests = !frame.active && !frame.panning && !frame.revealing;
    if (rests && candidates.some(({ id }) => !previous.panels.some((known) => known.id === id))) this.tick(nearest);
  }

  /** Makes the next frame a new starting point. */
  reset(): void {
    this.previous = null;
    this.lastId = null;
  }

  private tick({ id }: LaidOutPanel): void {
    if (id === this.lastId) return;
    this.lastId = id;
    this.onTick();
  }
}

function isVisible({ appearance, fraction }: LaidOutPanel): boolean {
  return fraction === 1 && appearance.visible;
}

/** Whether the panels have moved within the row, instead of the row being scrolled */
function hasMoved(previous: PanelStripFrame, frame: PanelStripFrame, candidates: LaidOutPanel[]): boolean {
  if (previous.viewportWidth !== frame.viewportWidth) return true;
  return candidates.some((panel) => {
    const known = previous.panels.find(({ id }) => id === panel.id);
    return known !== undefined && (known.left !== panel.left || known.width !== panel.width);
  });
}
