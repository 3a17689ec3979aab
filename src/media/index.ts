/** Media that play where they were saved. `embeds/` has its own door. */
export { startMedia } from "./feature.ts";
