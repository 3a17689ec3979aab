/** Music and podcasts, as in Apple's embed codes. Both players are the saved page on another host. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition, EmbedSkeleton } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";

/** A single song of an album, or a single episode of a podcast */
const ONE_ITEM = /[?&]i=\d/;

const frameRights = { allow: ["clipboard-write"] };

export const appleMusic: EmbedProviderDefinition = {
  name: "Apple Music",
  patterns: [
    /^https?:\/\/music\.apple\.com\/([a-z]{2}\/(?:album|song|playlist)\/(?:[^/?#]+\/)?(?:\d+|pl\.[A-Za-z\d-]+)\/?(?:\?[^#]*)?)(?:#.*)?$/,
  ],
  skeleton: (id) => player(id.includes("/song/") || ONE_ITEM.test(id)),
  frameRights,
  load: framePlayer((id) => pageOf("appleMusic", id)),
};

export const applePodcasts: EmbedProviderDefinition = {
  name: "Apple Podcasts",
  patterns: [/^https?:\/\/podcasts\.apple\.com\/([a-z]{2}\/podcast\/(?:[^/?#]+\/)?id\d+\/?(?:\?[^#]*)?)(?:#.*)?$/],
  skeleton: (id) => player(ONE_ITEM.test(id)),
  frameRights,
  load: framePlayer((id) => pageOf("applePodcasts", id)),
};

function player(one: boolean): EmbedSkeleton {
  return one ? { shape: "audio", height: 175 } : { shape: "audio-list", height: 450 };
}

function pageOf(service: "appleMusic" | "applePodcasts", id: string): URL {
  const page = serviceUrl(embedOrigin(service), id);
  const item = page.searchParams.get("i") ?? "";
  page.search = /^\d+$/.test(item) ? `?i=${item}` : "";
  return page;
}
