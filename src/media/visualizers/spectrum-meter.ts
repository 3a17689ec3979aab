/** The default visualizer: eight bars, replaced by a finer spectrum where they are drawn large */
import type { AudioAnalysisEngine, FillSize, VisualizerHandle } from "../types/index.ts";
import { createHeatBars } from "./heat-bars.ts";
import { readZoom, zoomDetail } from "./zoom-detail.ts";

export const METER_BASE_SIZE: FillSize = { width: 47, height: 24 };

export type Report = (message: string, error: unknown) => void;
export type CreateDetail = (container: HTMLElement, engine: AudioAnalysisEngine, options: FillSize) => VisualizerHandle;

export interface SpectrumMeter extends Omit<VisualizerHandle, "element"> {
  /** The finer spectrum while it is shown */
  readonly detailed: VisualizerHandle | null;
  restart(): void;
}

/** `loadDetail` loads the code of the finer spectrum when it is needed. */
export function createSpectrumMeter(
  container: HTMLElement,
  analysis: AudioAnalysisEngine,
  loadDetail: (() => Promise<CreateDetail>) | undefined,
  report: Report,
): SpectrumMeter {
  // The bars in the button are made at once and stay until `destroy`, so there is something to
  // show while the finer spectrum loads or if it can't be loaded.
  const heatBars = createHeatBars(container, analysis);
  let detailed: VisualizerHandle | null = null;
  let createDetail: CreateDetail | undefined;
  let isLoading = false;
  let size: FillSize | null = null;
  let visible = false;
  let playing = false;
  let isDestroyed = false;

  // While the finer spectrum exists, the small bars are told that they are neither visible nor
  // playing, so the two are never active together.
  const apply = () => {
    heatBars?.update(visible && !detailed, playing && !detailed);
    detailed?.update(visible, playing);
  };

  // After a failure `createDetail` stays undefined and `refresh` isn't called here, so there is no
  // endless loop of attempts. The next `fill` or `rescale` tries again.
  const load = async () => {
    if (isLoading || !loadDetail) return;
    isLoading = true;
    try {
      createDetail = await loadDetail();
    } catch (error) {
      report("[visualizer] Could not load the fine spectrum.", error);
    }
    isLoading = false;
    // The box or the zoom may have changed during loading, so the need is checked again instead of
    // creating the spectrum directly.
    if (createDetail) refresh();
  };

  const refresh = () => {
    if (isDestroyed) return;
    const isWanted = size !== null && zoomDetail(readZoom(container)).detail > 0;
    if (isWanted && !createDetail) {
      void load();
      return;
    }
    if (isWanted && createDetail) {
      const isNew = !detailed;
      detailed ??= createDetail(container, analysis, METER_BASE_SIZE);
      detailed.fill(size);
      // A new spectrum doesn't know yet whether it is visible and playing. Later calls only change
      // its size.
      if (isNew) apply();
    } else if (detailed) {
      detailed.destroy();
      detailed = null;
      apply();
    }
    detailed?.rescale();
  };

  return {
    get detailed() {
      return detailed;
    },
    base: METER_BASE_SIZE,
    update(nextVisible, nextPlaying) {
      visible = nextVisible;
      playing = nextPlaying;
      apply();
    },
    fill(next, { sharp = false } = {}) {
      // With `sharp`, the finer spectrum survives although `size` is already null. The next
      // `refresh`, for example through `rescale`, then removes it.
      size = next;
      // It keeps its look until it has moved back into the bar.
      if (!next && sharp && detailed) detailed.fill(null, { sharp });
      else refresh();
    },
    rescale: refresh,
    restart: () => detailed?.restart?.(),
    destroy() {
      isDestroyed = true;
      detailed?.destroy();
      heatBars?.destroy();
    },
  };
}
