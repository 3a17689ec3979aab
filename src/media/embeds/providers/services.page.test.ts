/** Saved addresses, and the page of the service that plays them */
import { expect, it } from "vitest";
import { EMBED_FRAME_ORIGINS } from "../../../../shared/protocol/index.ts";
import { detectEmbed } from "../registry.ts";

/**
 * The tests' own page is the embedding page here: Twitch frames name its host, YouTube frames its
 * whole origin.
 */
const { hostname, origin } = location;
/**
 * Watch, short and shared addresses of one video all have to lead to this frame. Start times and
 * playlists are dropped.
 */
const YOUTUBE = `https://www.youtube-nocookie.com/embed/a-b_c4567x1?enablejsapi=1&playsinline=1&autoplay=0&origin=${encodeURIComponent(origin)}`;
/**
 * Exactly 32 hexadecimal digits in both cases. One more digit makes an address that no provider
 * may accept.
 */
const LOOM = "0123456789abcdefABCDEF0123456789";

/**
 * Takes the same path as a link in the application: it detects the provider, builds its player and
 * returns the address of the frame. An address without a provider gives null before anything is
 * built.
 */
async function frameOf(address: string, autoplay?: boolean): Promise<string | null> {
  const match = detectEmbed(address);
  if (!match) return null;
  // Without a request about autoplay, the option is left out entirely, so the table below tests
  // what each provider does by default.
  const handle = await match.config.build(match.id, autoplay === undefined ? {} : { autoplay });
  const frame = handle?.element as HTMLIFrameElement;
  // Checked for each address that is built: a frame from an origin outside the shared list fails
  // here, even if its address is the expected one.
  expect(EMBED_FRAME_ORIGINS).toContain(new URL(frame.src).origin);
  return frame.src;
}

// Each row has a saved address and the exact frame address, or null if no provider may match.
// Exact comparison also covers what is dropped or renamed: a Figma "file" becomes "design", its
// empty "page-id" disappears, and "node-id" stays. Rows with null hold near misses, such as a
// channel instead of a video, or a host that merely ends in "x.com".
it.each([
  ["https://www.youtube.com/watch?v=a-b_c4567x1", YOUTUBE],
  ["https://www.youtube.com/watch?list=PL12&index=3&v=a-b_c4567x1&t=9", YOUTUBE],
  ["https://youtu.be/a-b_c4567x1?t=9", YOUTUBE],
  ["https://www.youtube.com/shorts/a-b_c4567x1", YOUTUBE],
  ["https://www.youtube.com/@harbour/videos", null],
  ["https://vimeo.com/12345", "https://player.vimeo.com/video/12345"],
  ["https://vimeo.com/channels/staff", null],
  ["https://www.instagram.com/p/Ab-1_/?img=2", "https://www.instagram.com/p/Ab-1_/embed/"],
  ["https://www.instagram.com/reel/Ab1/", "https://www.instagram.com/reel/Ab1/embed/"],
  [
    "https://old.reddit.com/r/ships/comments/1ab/a_h%C3%B6hle/?sort=new",
    "https://embed.reddit.com/r/ships/comments/1ab/a_h%C3%B6hle?embed=true",
  ],
  ["https://open.spotify.com/album/4aB9?si=1", "https://open.spotify.com/embed/album/4aB9?theme=0"],
  ["https://open.spotify.com/intl-de/track/4aB9", "https://open.spotify.com/embed/track/4aB9?theme=0"],
  ["https://www.twitch.tv/videos/987", `https://player.twitch.tv/?video=987&parent=${hostname}&autoplay=false`],
  [
    "https://www.twitch.tv/harbour/clip/Tall-Ship_1?x=1",
    `https://clips.twitch.tv/embed?clip=Tall-Ship_1&parent=${hostname}&autoplay=false`,
  ],
  ["https://streamable.com/ab12c", "https://streamable.com/e/ab12c?autoplay=0"],
  ["https://codepen.io/ann/full/XyZ?editors=1", "https://codepen.io/ann/embed/XyZ"],
  // No part of an address may change the scheme or the host.
  ["https://codepen.io/javascript:alert(1)/pen/x", "https://codepen.io/javascript:alert(1)/embed/x"],
  [
    "https://soundcloud.com/ann/sets/harbour-songs",
    "https://w.soundcloud.com/player/?url=https%3A%2F%2Fsoundcloud.com%2Fann%2Fsets%2Fharbour-songs&auto_play=false",
  ],
  ["https://x.com/ann/status/123?s=20", "https://platform.twitter.com/embed/Tweet.html?id=123"],
  ["https://mobile.twitter.com/ann/status/123", "https://platform.twitter.com/embed/Tweet.html?id=123"],
  ["https://www.fedex.com/track/status/123", null],
  ["https://füx.com/track/status/123", null],
  ["https://www.tiktok.com/@ann.b/video/123", "https://www.tiktok.com/player/v1/123"],
  [`https://www.loom.com/share/${LOOM}?sid=1`, `https://www.loom.com/embed/${LOOM}`],
  [`https://www.loom.com/share/${LOOM}0`, null],
  [
    "https://music.apple.com/de/album/s%C3%BCden/12?i=34&l=en#top",
    "https://embed.music.apple.com/de/album/s%C3%BCden/12?i=34",
  ],
  ["https://music.apple.com/de/playlist/pl.u-1a?i=x", "https://embed.music.apple.com/de/playlist/pl.u-1a"],
  [
    "https://podcasts.apple.com/de/podcast/hafen/id12?i=34",
    "https://embed.podcasts.apple.com/de/podcast/hafen/id12?i=34",
  ],
  [
    "https://www.figma.com/file/Ab1/My-board?type=design&node-id=0-1&page-id=&scaling=min-zoom#7",
    "https://embed.figma.com/design/Ab1/My-board?embed-host=dovenix&node-id=0-1&scaling=min-zoom",
  ],
  ["https://www.figma.com/proto/Ab1", "https://embed.figma.com/proto/Ab1?embed-host=dovenix"],
])("plays %s", async (address, frame) => {
  expect(await frameOf(address)).toBe(frame);
});

// The players name and fill this parameter differently: SoundCloud expects auto_play=true, the
// other two autoplay=1. That these players otherwise stay silent is covered by the table above,
// with "0" and "false".
it("makes a player start by itself only if requested", async () => {
  const video = await frameOf("https://youtu.be/a-b_c4567x1", true);
  const sound = await frameOf("https://soundcloud.com/ann/harbour", true);
  const film = await frameOf("https://streamable.com/ab12c", true);
  const begins = [video, sound, film].map((frame) => new URL(frame!).searchParams);
  expect(begins.map((query) => query.get("autoplay") ?? query.get("auto_play"))).toEqual(["1", "true", "1"]);
});

// The space depends on the kind of content, not only on the service. An Apple Music album takes
// 450, but with "i=3", which picks one song, it takes 175. This has to be found even if "i" isn't
// the first parameter.
it.each([
  ["https://open.spotify.com/show/1", "audio-list", 352],
  ["https://open.spotify.com/episode/1", "audio", 152],
  ["https://music.apple.com/de/album/a/12", "audio-list", 450],
  ["https://music.apple.com/de/album/a/12?l=en&i=3", "audio", 175],
  ["https://podcasts.apple.com/de/podcast/a/id12?i=3", "audio", 175],
])("reserves the space that the player of %s takes", (address, shape, height) => {
  const { config, id } = detectEmbed(address)!;
  // The whole skeleton is compared, so an additional property, such as a ratio, would fail too.
  expect(config.skeleton(id)).toEqual({ shape, height });
});

// Each row has an address, a message, whether it means "ready", and the height that it reports.
// Undefined in the third place stands for a provider without a check of its own: Reddit counts as
// ready when it reports a size. Streamable is ready on any Player.js event that names its context,
// but Loom isn't on an event without one.
it.each([
  ["https://vimeo.com/1", { event: "ready" }, true, null],
  ["https://instagram.com/p/1", { type: "MOUNTED" }, true, null],
  ["https://instagram.com/p/1", { type: "MEASURE", details: { height: 700 } }, false, 700],
  ["https://instagram.com/p/1", { type: "MEASURE", details: null }, false, null],
  ["https://reddit.com/r/a/comments/1", { type: "resize.embed", data: 410 }, undefined, 410],
  ["https://open.spotify.com/track/1", { type: "ready" }, true, undefined],
  ["https://x.com/a/status/1", { "twttr.embed": { method: "twttr.private.rendered" } }, true, null],
  [
    "https://x.com/a/status/1",
    { "twttr.embed": { method: "twttr.private.resize", params: [{ height: 512 }] } },
    false,
    512,
  ],
  ["https://streamable.com/1", { context: "player.js", event: "timeupdate" }, true, null],
  [`https://loom.com/embed/${LOOM}`, { event: "ready" }, false, null],
])("understands the message of the player of %s: %o", (address, message, ready, height) => {
  const { readiness } = detectEmbed(address)!.config;
  // A provider without a height function and one that finds no height both count as null. The
  // ready value is compared unchanged, so undefined and false stay distinct.
  expect([readiness?.ready?.(message), readiness?.height?.(message) ?? null]).toEqual([ready, height ?? null]);
});
