/** Plays a media file. */
import type { EmbedBuilder } from "../../types/index.ts";
import { makeVideo } from "./make-video.ts";

export const build: EmbedBuilder = (address) => ({ element: makeVideo(address) });
