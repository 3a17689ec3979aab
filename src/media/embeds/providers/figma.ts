/** See "Embed Kit 2.0". */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";

/** What to show and how large, as chosen by the user */
const KEPT = ["node-id", "page-id", "starting-point-node-id", "scaling", "content-scaling"];

export const figma: EmbedProviderDefinition = {
  name: "Figma",
  patterns: [
    /^https?:\/\/(?:www\.)?figma\.com\/((?:design|file|board|proto)\/[A-Za-z\d]+(?:\/[^/?#]+)?\/?(?:\?[^#]*)?)(?:#.*)?$/,
  ],
  skeleton: () => ({ shape: "board", height: 450 }),
  load: framePlayer((id) => {
    // The name for files before there were several kinds
    const page = serviceUrl(embedOrigin("figma"), id.replace(/^file\//, "design/"));
    const chosen = KEPT.flatMap((name) => {
      const value = page.searchParams.get(name);
      return value ? [[name, value]] : [];
    });
    page.search = new URLSearchParams([["embed-host", "dovenix"], ...chosen]).toString();
    return page;
  }),
};
