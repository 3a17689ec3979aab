/** As in Instagram's embed code for posts */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";
import { numberAt } from "../message-fields.ts";

const origin = embedOrigin("instagram");

/**
 * The id keeps the kind of post: "p/Ab-1_" leads to the path "p/Ab-1_/embed/".
 */
export const instagram: EmbedProviderDefinition = {
  name: "Instagram",
  patterns: [/instagram\.com\/(p\/[\w-]+)/, /instagram\.com\/(reel\/[\w-]+)/],
  skeleton: () => ({ shape: "post", height: 540 }),
  readiness: {
    origin,
    ready: ({ type }) => type === "MOUNTED",
    // Only a MEASURE message carries a height, such as 700 in details.height. Other types give
    // null, as does one whose details are null.
    height: (message) => (message["type"] === "MEASURE" ? numberAt(message, "details", "height") : null),
  },
  load: framePlayer((id) => serviceUrl(origin, `${id}/embed/`)),
};
