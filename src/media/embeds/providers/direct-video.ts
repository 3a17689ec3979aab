/** Video and audio files on the web */
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { canPlayNatively, streamPattern } from "../stream-sources.ts";

export const directVideo: EmbedProviderDefinition = {
  name: "[[Video files =mdvfil]]",
  patterns: [streamPattern("directVideo")],
  supports: (address) => canPlayNatively("directVideo", address),
  skeleton: () => ({ shape: "video", ratio: "16/9", maxHeight: 280 }),
  load: () => import("../players/video-file.ts"),
};
