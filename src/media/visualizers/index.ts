/** Animations for the sound that the page plays */
export { createAudioAnalysis, getAudioAnalysis } from "./audio-analysis.ts";
export { createHeatBars } from "./heat-bars.ts";
export { createVisualizerPresenter } from "./visualizer-presenter.ts";
export { zoomDetail } from "./zoom-detail.ts";
