/** As in Reddit's embed code for posts. The desktop application only allows frames with addresses of this form. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";
import { numberAt } from "../message-fields.ts";

const origin = embedOrigin("reddit");

export const reddit: EmbedProviderDefinition = {
  name: "Reddit",
  patterns: [/reddit\.com\/(r\/\w+\/comments\/\w+(?:\/[^/?#]*)?)/],
  skeleton: () => ({ shape: "post", height: 320 }),
  readiness: {
    origin,
    height: (message) => (message["type"] === "resize.embed" ? numberAt(message, "data") : null),
    readyOnResize: true,
  },
  load: framePlayer((id) => serviceUrl(origin, id, { embed: "true" })),
};
