/** The bar with the player's buttons, and its menus */
export { createMediaControls, type MediaControls } from "./controls-bar.ts";
