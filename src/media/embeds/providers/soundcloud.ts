/** See "Widget API". */
import type { EmbedProviderDefinition } from "../../types/index.ts";

/**
 * The id holds two or three parts of the path, such as "ann/harbour" or "ann/sets/harbour-songs".
 */
export const soundcloud: EmbedProviderDefinition = {
  name: "SoundCloud",
  patterns: [/soundcloud\.com\/([\w-]+\/[\w-]+(?:\/[\w-]+)?)/],
  skeleton: () => ({ shape: "audio", height: 166 }),
  playerReadiness: true,
  load: () => import("../players/soundcloud.ts"),
};
