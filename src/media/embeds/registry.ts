/** All providers, and which of them plays an address */
import { WIDGET_PROVIDER_KEYS } from "../../../shared/protocol/index.ts";
import { lang } from "../../core/texts/index.ts";
import type { EmbedMatch, EmbedProvider, EmbedProviderDefinition } from "../types/index.ts";
import { defineEmbedProvider } from "./define-embed-provider.ts";
import { appleMusic, applePodcasts } from "./providers/apple.ts";
import { codepen } from "./providers/codepen.ts";
import { dashVideo } from "./providers/dash-video.ts";
import { directVideo } from "./providers/direct-video.ts";
import { figma } from "./providers/figma.ts";
import { hlsVideo } from "./providers/hls-video.ts";
import { instagram } from "./providers/instagram.ts";
import { loom } from "./providers/loom.ts";
import { reddit } from "./providers/reddit.ts";
import { soundcloud } from "./providers/soundcloud.ts";
import { spotify } from "./providers/spotify.ts";
import { streamable } from "./providers/streamable.ts";
import { tiktok } from "./providers/tiktok.ts";
import { twitch } from "./providers/twitch.ts";
import { twitter } from "./providers/twitter.ts";
import { vimeo } from "./providers/vimeo.ts";
import { youtube } from "./providers/youtube.ts";

export type ProviderKey = (typeof WIDGET_PROVIDER_KEYS)[number];

/** To add a provider, add its file to `providers/` and its name here. */
const definitions: Record<ProviderKey, EmbedProviderDefinition> = {
  youtube,
  vimeo,
  instagram,
  reddit,
  spotify,
  twitch,
  streamable,
  codepen,
  soundcloud,
  twitter,
  tiktok,
  loom,
  appleMusic,
  applePodcasts,
  figma,
  directVideo,
  hlsVideo,
  dashVideo,
};

/** By key, in the order in which they are tried */
export const embedProviders: ReadonlyMap<string, EmbedProvider> = new Map(
  WIDGET_PROVIDER_KEYS.map((key) => [key, defineEmbedProvider(definitions[key])]),
);

/** Finds the provider for an address. */
export function detectEmbed(address: unknown, providers = embedProviders): EmbedMatch | null {
  if (typeof address !== "string" || !address) return null;
  for (const [provider, config] of providers) {
    for (const pattern of config.patterns) {
      const id = pattern.exec(address)?.[1];
      if (id !== undefined && config.supports?.(id) !== false) return { provider, id, config };
    }
  }
  return null;
}

/** The name of a provider for display */
export function providerName(provider: string): string {
  return lang(embedProviders.get(provider)?.name ?? "") || provider;
}
