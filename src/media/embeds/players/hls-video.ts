/** Plays an HLS stream where the browser can do so by itself. */
import type { EmbedBuilder } from "../../types/index.ts";
import { canPlayNatively } from "../stream-sources.ts";
import { makeVideo } from "./make-video.ts";

export const build: EmbedBuilder = (address) => {
  if (!canPlayNatively("hls", address)) throw new Error("This browser plays no HLS streams.");
  return { element: makeVideo(address) };
};
