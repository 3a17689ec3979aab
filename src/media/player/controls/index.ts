/** What others may use of `src/media/player/controls/`. */
export { createMediaControls, type MediaControls, type MediaControlsHooks } from "./controls-bar.ts";
