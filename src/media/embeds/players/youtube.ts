/** YouTube's player. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedBuilder } from "../../types/index.ts";
import { servicePage } from "../frame-player.ts";
import { makeFrame } from "./service-frame.ts";

export const build: EmbedBuilder = (id, { autoplay }) => {
  const page = servicePage(embedOrigin("youtube"), `embed/${id}`, {
    enablejsapi: "1",
    playsinline: "1",
    autoplay: autoplay ? "1" : "0",
  });
  // The application's own scheme is none that the service knows. The path of our pages names an account, and stays here.
  if (/^https?:$/.test(location.protocol)) page.searchParams.set("origin", location.origin);
  return { element: makeFrame(page) };
};
