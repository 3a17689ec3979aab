/** The smallest visualizer: eight bars beside the player's buttons. */
import { makeElement } from "../../core/ui/index.ts";
import type { AudioAnalysisEngine, HeatBars } from "../types/index.ts";
import { getAudioAnalysis } from "./audio-analysis.ts";
import { BANDS } from "./sound-levels.ts";

/** Between two calls, the bars are moved by a CSS transition. */
const FRAMES_PER_SECOND = 10;
/** The fraction of a bar's height that the beat adds */
const BEAT = 0.12;

/** Adds the bars. Returns null if the page can't capture its own sound. */
export function createHeatBars(
  container: HTMLElement,
  engine: AudioAnalysisEngine | null = getAudioAnalysis(),
): HeatBars | null {
  if (!engine) return null;
  const bars = Array.from({ length: BANDS }, () => makeElement("i"));
  container.append(...bars);
  let end: (() => void) | undefined;
  const show = (levelOf: (band: number) => number) => {
    for (const [band, bar] of bars.entries()) bar.style.setProperty("--level", levelOf(band).toFixed(2));
  };
  const rest = () => {
    end?.();
    end = undefined;
    show(() => 0);
  };
  rest();
  return {
    update(visible, playing) {
      for (const bar of bars) bar.hidden = !visible;
      if (!visible || !playing) rest();
      else
        end ??= engine.subscribe(({ bands, beat }) => {
          show((band) => Math.min(1, bands[band]! * (1 + BEAT * beat)));
        }, FRAMES_PER_SECOND);
    },
    destroy() {
      rest();
      for (const bar of bars) bar.remove();
    },
  };
}
