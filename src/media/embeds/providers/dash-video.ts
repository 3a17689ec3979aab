/** Streams in segments of several qualities (MPEG-DASH) */
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { streamPattern } from "../stream-sources.ts";

export const dashVideo: EmbedProviderDefinition = {
  name: "[[MPEG-DASH video =mdvdas]]",
  patterns: [streamPattern("dash")],
  skeleton: () => ({ shape: "video", ratio: "16/9", maxHeight: 280 }),
  load: () => import("../players/dash-video.ts"),
};
