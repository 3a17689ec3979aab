/** See "Embed Player". */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";

export const tiktok: EmbedProviderDefinition = {
  name: "TikTok",
  patterns: [/tiktok\.com\/@[^/]+\/video\/(\d+)/],
  // At a width of 280, the ratio gives a height of about 498.
  skeleton: () => ({ shape: "video", ratio: "9/16", maxHeight: 500, maxWidth: 280 }),
  load: framePlayer((id) => serviceUrl(embedOrigin("tiktok"), `player/v1/${id}`)),
};
