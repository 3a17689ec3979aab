/**
 * The hosts of the services whose players show in our pages. Addresses of players, the origins that their messages come from, the
 * content policies of pages and the request rules of the main process all read them here.
 */

interface EmbedHosts {
  /** Players load from here, the usual one first. */
  frames: readonly string[];
  /** Previews load from here. */
  pictures?: readonly string[];
}

/** By provider */
export const EMBED_HOSTS = {
  youtube: { frames: ["www.youtube-nocookie.com"], pictures: ["i.ytimg.com"] },
  vimeo: { frames: ["player.vimeo.com"] },
  instagram: { frames: ["www.instagram.com"] },
  reddit: { frames: ["embed.reddit.com"] },
  spotify: { frames: ["open.spotify.com"] },
  /** Broadcasts, then clips */
  twitch: { frames: ["player.twitch.tv", "clips.twitch.tv"] },
  streamable: { frames: ["streamable.com"], pictures: ["cdn-cf-east.streamable.com"] },
  codepen: { frames: ["codepen.io"] },
  soundcloud: { frames: ["w.soundcloud.com"] },
  twitter: { frames: ["platform.twitter.com"] },
  tiktok: { frames: ["www.tiktok.com"] },
  loom: { frames: ["www.loom.com"] },
  appleMusic: { frames: ["embed.music.apple.com"] },
  applePodcasts: { frames: ["embed.podcasts.apple.com"] },
  /** The first one leads on to the second. */
  figma: { frames: ["embed.figma.com", "www.figma.com"] },
} as const satisfies Record<string, EmbedHosts>;

export type EmbedService = keyof typeof EMBED_HOSTS;

const hosts: readonly EmbedHosts[] = Object.values(EMBED_HOSTS);

/** The origins of all players, for a content policy */
export const EMBED_FRAME_ORIGINS: readonly string[] = hosts.flatMap(({ frames }) => frames.map(originOf));

/** The origins of all previews, for a content policy */
export const EMBED_PICTURE_ORIGINS: readonly string[] = hosts.flatMap(({ pictures = [] }) => pictures.map(originOf));

/** Where the players of a service come from */
export function embedOrigin(service: EmbedService): string {
  return originOf(EMBED_HOSTS[service].frames[0]);
}

function originOf(host: string): string {
  return `https://${host}`;
}

/** The origins of some services' players; nothing for providers that are no service */
export function embedFrameOrigins(providers: readonly string[]): string[] {
  return Object.entries(EMBED_HOSTS).flatMap(([name, { frames }]) =>
    providers.includes(name) ? frames.map(originOf) : [],
  );
}
