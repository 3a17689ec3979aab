/** The small player before anything plays. */
export { startEmptyPlayer } from "./empty-player.ts";
