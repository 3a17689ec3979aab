/** Builds SoundCloud's player, which the media session controls. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedBuilder } from "../../types/index.ts";
import { connectPlayerIframe } from "../bridges/connect-player-iframe.ts";
import { serviceUrl } from "../frame-player.ts";
import { makeFrame } from "./service-frame.ts";

export const build: EmbedBuilder = (id, options) => {
  const page = serviceUrl(embedOrigin("soundcloud"), "player/", {
    url: `https://soundcloud.com/${id}`,
    auto_play: String(options.autoplay === true),
  });
  const element = makeFrame(page);
  let detach: (() => void) | undefined;
  return {
    element,
    mount() {
      detach = connectPlayerIframe(element, "soundcloud", options);
    },
    destroy: () => detach?.(),
  };
};
