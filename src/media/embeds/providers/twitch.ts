/** See "Embedding Twitch: Video & Clips". Each frame has to name the host of the surrounding page. */
import { EMBED_HOSTS } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";

/**
 * The order in the shared list matters: the first host plays broadcasts, the second clips.
 */
const [broadcasts, clips] = EMBED_HOSTS.twitch.frames;

export const twitch: EmbedProviderDefinition = {
  name: "Twitch",
  patterns: [/clips\.twitch\.tv\/([\w-]+)/, /twitch\.tv\/\w+\/clip\/([\w-]+)/, /twitch\.tv\/videos\/(\d+)/],
  skeleton: () => ({ shape: "video", ratio: "16/9", maxHeight: 280 }),
  load: framePlayer((id) => {
    const embedding = { parent: location.hostname, autoplay: "false" };
    // One id serves both kinds, so its form decides: "987" consists of digits and is a broadcast,
    // "Tall-Ship_1" is a clip. Each kind has its own host and parameter.
    return /^\d+$/.test(id)
      ? serviceUrl(`https://${broadcasts}`, "", { video: id, ...embedding })
      : serviceUrl(`https://${clips}`, "embed", { clip: id, ...embedding });
  }),
};
