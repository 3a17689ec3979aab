/** Animations for the sound that the page plays */
export { createAudioAnalysis } from "./audio-analysis.ts";
export { createVisualizerPresenter } from "./visualizer-presenter.ts";
