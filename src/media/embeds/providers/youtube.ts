/** See "YouTube Embedded Players and Player Parameters". */
import { EMBED_HOSTS } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";

export const youtube: EmbedProviderDefinition = {
  name: "YouTube",
  patterns: [
    /(?:youtube\.com\/watch\?v=|youtu\.be\/)([\w-]{11})/,
    /youtube\.com\/embed\/([\w-]{11})/,
    /youtube\.com\/shorts\/([\w-]{11})/,
    // From a playlist, or with a start time.
    // The query ends at the next "?". Otherwise, matching an address that repeats its beginning would take quadratic
    // time.
    /youtube\.com\/watch\?[^#?]*&v=([\w-]{11})/,
  ],
  skeleton: () => ({ shape: "video", ratio: "16/9", minHeight: 200, maxHeight: 280 }),
  getThumbnail: (id) => `https://${EMBED_HOSTS.youtube.pictures[0]}/vi/${id}/hqdefault.jpg`,
  playerReadiness: true,
  frameRights: { allow: ["accelerometer", "clipboard-write", "gyroscope"] },
  load: () => import("../players/youtube.ts"),
};
