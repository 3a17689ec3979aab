/** See "Embedded posts", whose script puts the same page into a frame. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";
import { fieldAt, numberAt } from "../message-fields.ts";

const origin = embedOrigin("twitter");
const RECORD = "twttr.embed";

export const twitter: EmbedProviderDefinition = {
  name: "X (Twitter)",
  // Many other hosts end in "x.com", such as those for tracking parcels.
  patterns: [/(?:twitter\.com|(?<![\p{L}\d-])x\.com)\/[^/]+\/status\/(\d+)/u],
  skeleton: () => ({ shape: "post", height: 225 }),
  readiness: {
    origin,
    ready: (message) => fieldAt(message, RECORD, "method") === "twttr.private.rendered",
    height: (message) =>
      fieldAt(message, RECORD, "method") === "twttr.private.resize"
        ? numberAt(message, RECORD, "params", "0", "height")
        : null,
  },
  load: framePlayer((id) => serviceUrl(origin, "embed/Tweet.html", { id })),
};
