/** SoundCloud's player. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedBuilder } from "../../types/index.ts";
import { servicePage } from "../frame-player.ts";
import { makeFrame } from "./service-frame.ts";

export const build: EmbedBuilder = (id, { autoplay }) => {
  const page = servicePage(embedOrigin("soundcloud"), "player/", {
    url: `https://soundcloud.com/${id}`,
    auto_play: String(autoplay === true),
  });
  return { element: makeFrame(page) };
};
