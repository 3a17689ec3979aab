/**
 * The hosts of the services whose players are embedded in our pages. The addresses of players, the origins of their
 * messages, the content security policy of pages and the request rules of the main process all use this list.
 */

interface EmbedHosts {
  /** The hosts of the player, with the usual one first */
  frames: readonly string[];
  /** The hosts of preview pictures */
  pictures?: readonly string[];
}

/** By provider */
export const EMBED_HOSTS = {
  youtube: { frames: ["www.youtube-nocookie.com"], pictures: ["i.ytimg.com"] },
  vimeo: { frames: ["player.vimeo.com"] },
  instagram: { frames: ["www.instagram.com"] },
  reddit: { frames: ["embed.reddit.com"] },
  spotify: { frames: ["open.spotify.com"] },
  /** Live streams, then clips */
  twitch: { frames: ["player.twitch.tv", "clips.twitch.tv"] },
  streamable: { frames: ["streamable.com"], pictures: ["cdn-cf-east.streamable.com"] },
  codepen: { frames: ["codepen.io"] },
  soundcloud: { frames: ["w.soundcloud.com"] },
  twitter: { frames: ["platform.twitter.com"] },
  tiktok: { frames: ["www.tiktok.com"] },
  loom: { frames: ["www.loom.com"] },
  appleMusic: { frames: ["embed.music.apple.com"] },
  applePodcasts: { frames: ["embed.podcasts.apple.com"] },
  /** The first host redirects to the second */
  figma: { frames: ["embed.figma.com", "www.figma.com"] },
} as const satisfies Record<string, EmbedHosts>;

export type EmbedService = keyof typeof EMBED_HOSTS;

const hosts: readonly EmbedHosts[] = Object.values(EMBED_HOSTS);

/** The origins of all players, for a content security policy */
export const EMBED_FRAME_ORIGINS: readonly string[] = hosts.flatMap(({ frames }) => frames.map(originOf));

/** The origins of all preview pictures, for a content security policy */
export const EMBED_PICTURE_ORIGINS: readonly string[] = hosts.flatMap(({ pictures = [] }) => pictures.map(originOf));

/** Returns the origin of a service's player. */
export function embedOrigin(service: EmbedService): string {
  return originOf(EMBED_HOSTS[service].frames[0]);
}

function originOf(host: string): string {
  return `https://${host}`;
}

/** Returns the origins of the players of these providers. Providers without a service are ignored. */
export function embedFrameOrigins(providers: readonly string[]): string[] {
  return Object.entries(EMBED_HOSTS).flatMap(([name, { frames }]) =>
    providers.includes(name) ? frames.map(originOf) : [],
  );
}
