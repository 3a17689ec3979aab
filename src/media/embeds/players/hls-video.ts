/** Plays an HLS stream if the browser supports it natively. */
import type { EmbedBuilder } from "../../types/index.ts";
import { canPlayNatively } from "../stream-sources.ts";
import { makeVideo } from "./make-video.ts";

export const build: EmbedBuilder = (address) => {
  if (!canPlayNatively("hls", address)) throw new Error("This browser can't play HLS streams.");
  return { element: makeVideo(address) };
};
