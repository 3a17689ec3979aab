/** See "Embeds" in Spotify's documentation for developers. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";

const origin = embedOrigin("spotify");

export const spotify: EmbedProviderDefinition = {
  name: "Spotify",
  patterns: [
    // The part before the kind is the language in which the address was copied.
    /open\.spotify\.com\/(?:intl-[\w-]+\/)?((?:track|playlist|album|artist|episode|show)\/[A-Za-z\d]+)/,
  ],
  skeleton: (id) =>
    /^(?:album|playlist|artist|show)\//.test(id)
      ? { shape: "audio-list", height: 352 }
      : { shape: "audio", height: 152 },
  readiness: { origin, ready: ({ type }) => type === "ready" },
  frameRights: { allow: ["clipboard-write"] },
  load: framePlayer((id) => serviceUrl(origin, `embed/${id}`, { theme: "0" })),
};
