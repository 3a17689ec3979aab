/** Media that play where they were saved. `embeds/` has its own door. */
export { followPlayback, mediaSettings, startMedia } from "./feature.ts";
