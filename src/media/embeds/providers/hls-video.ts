/** Streams described by a playlist (HLS) */
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { streamPattern } from "../stream-sources.ts";

/**
 * Calling load imports the player module, so matching an address or showing the skeleton doesn't
 * fetch the player's code.
 */
export const hlsVideo: EmbedProviderDefinition = {
  name: "[[HLS video =mdvhls]]",
  patterns: [streamPattern("hls")],
  skeleton: () => ({ shape: "video", ratio: "16/9", maxHeight: 280 }),
  load: () => import("../players/hls-video.ts"),
};
