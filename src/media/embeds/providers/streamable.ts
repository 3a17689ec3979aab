/** As in Streamable's embed code for videos. Its player uses the open protocol Player.js. */
import { EMBED_HOSTS, embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";
import { speaksPlayerJs } from "../message-fields.ts";

const origin = embedOrigin("streamable");

/**
 * The frame address states autoplay in either case: "1" if requested and otherwise "0", as in
 * "e/ab12c?autoplay=0".
 */
export const streamable: EmbedProviderDefinition = {
  name: "Streamable",
  patterns: [/streamable\.com\/([A-Za-z\d]+)/],
  skeleton: () => ({ shape: "video", ratio: "16/9", maxHeight: 280 }),
  // The picture comes from the first picture host in the shared list. The id "ab12c" gives the
  // path "/image/ab12c.jpg".
  getThumbnail: (id) => `https://${EMBED_HOSTS.streamable.pictures[0]}/image/${id}.jpg`,
  readiness: { origin, ready: speaksPlayerJs },
  load: framePlayer((id, { autoplay }) => serviceUrl(origin, `e/${id}`, { autoplay: autoplay ? "1" : "0" })),
};
