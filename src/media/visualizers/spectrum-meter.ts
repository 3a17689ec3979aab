/** The visual that is always there: eight bars, and a finer spectrum in their place where they are drawn large. */
import type { AudioAnalysisEngine, FillSize, VisualizerHandle } from "../types/index.ts";
import { createHeatBars } from "./heat-bars.ts";
import { readZoom, zoomDetail } from "./zoom-detail.ts";

export const METER_BASE_SIZE: FillSize = { width: 47, height: 24 };

export type Report = (message: string, error: unknown) => void;
export type CreateDetail = (container: HTMLElement, engine: AudioAnalysisEngine, options: FillSize) => VisualizerHandle;

export interface SpectrumMeter extends Omit<VisualizerHandle, "element"> {
  /** The finer spectrum while it shows */
  readonly detailed: VisualizerHandle | null;
  restart(): void;
}

/** `loadDetail` brings the code of the finer spectrum, once it is needed. */
export function createSpectrumMeter(
  container: HTMLElement,
  analysis: AudioAnalysisEngine,
  loadDetail: (() => Promise<CreateDetail>) | undefined,
  report: Report,
): SpectrumMeter {
  const heatBars = createHeatBars(container, analysis);
  let detailed: VisualizerHandle | null = null;
  let createDetail: CreateDetail | undefined;
  let isLoading = false;
  let size: FillSize | null = null;
  let visible = false;
  let playing = false;
  let isDestroyed = false;

  const apply = () => {
    heatBars?.update(visible && !detailed, playing && !detailed);
    detailed?.update(visible, playing);
  };

  const load = async () => {
    if (isLoading || !loadDetail) return;
    isLoading = true;
    try {
      createDetail = await loadDetail();
    } catch (error) {
      report("[visualizer] Could not load the fine spectrum.", error);
    }
    isLoading = false;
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
      size = next;
      // On its way back into the bar it stays what it is until it has arrived.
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
