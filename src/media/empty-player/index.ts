/** The small player while nothing is playing */
export { startEmptyPlayer } from "./empty-player.ts";
