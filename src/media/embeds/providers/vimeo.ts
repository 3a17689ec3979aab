/**
 * See "Player parameters overview" and the player's own library, which show how to embed it and which messages it
 * sends.
 */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";

const origin = embedOrigin("vimeo");

export const vimeo: EmbedProviderDefinition = {
  name: "Vimeo",
  patterns: [/vimeo\.com\/(\d+)/, /player\.vimeo\.com\/video\/(\d+)/],
  skeleton: () => ({ shape: "video", ratio: "16/9", maxHeight: 280 }),
  readiness: { origin, ready: ({ event }) => event === "ready" },
  frameRights: { allow: ["clipboard-write"] },
  load: framePlayer((id) => serviceUrl(origin, `video/${id}`)),
};
