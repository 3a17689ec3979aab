/** As in Loom's embed code for videos. Its player uses the open protocol Player.js. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";
import { speaksPlayerJs } from "../message-fields.ts";

const origin = embedOrigin("loom");

export const loom: EmbedProviderDefinition = {
  name: "Loom",
  patterns: [/^https?:\/\/(?:www\.)?loom\.com\/(?:share|embed)\/([\da-fA-F]{32})\/?(?:[?#].*)?$/],
  skeleton: () => ({ shape: "video", ratio: "16/9", maxHeight: 280 }),
  readiness: { origin, ready: speaksPlayerJs },
  load: framePlayer((id) => serviceUrl(origin, `embed/${id}`)),
};
