/** The bar with the player's buttons, and its menus */
export { createMediaControls, type MediaControls, type MediaControlsHooks } from "./controls-bar.ts";
