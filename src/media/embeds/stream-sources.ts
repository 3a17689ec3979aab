/** Media with an address of their own: how these addresses look, and whether this browser can play them */

interface StreamSource {
  /** The whole address */
  pattern: RegExp;
  /** The types to check with the browser, by file extension. A stream has several type names but one extension. */
  types: Readonly<Record<string, readonly string[]>>;
}

const MP4 = ["video/mp4"];
const OGG = ["video/ogg"];

function source(types: StreamSource["types"]): StreamSource {
  const endings = Object.keys(types).join("|");
  return { types, pattern: new RegExp(`^(https?://[^\\s?#]+\\.(?:${endings})(?:[?#]\\S*)?)$`, "i") };
}

const sources = {
  // Chromium plays .mov files, but doesn't recognize their type.
  directVideo: source({ mp4: MP4, m4v: MP4, mov: MP4, webm: ["video/webm"], ogv: OGG, ogg: OGG }),
  hls: source({ m3u8: ["application/vnd.apple.mpegurl", "application/x-mpegURL"] }),
  dash: source({ mpd: ["application/dash+xml"] }),
} satisfies Record<string, StreamSource>;

export type StreamKind = keyof typeof sources;

/** The first group is the whole address. */
export function streamPattern(kind: StreamKind): RegExp {
  return sources[kind].pattern;
}

/** Whether the browser can play such an address natively. "maybe" counts as yes. */
export function canPlayNatively(kind: StreamKind, address: string, media = probe()): boolean {
  const ending = /\.([a-z\d]+)(?:[?#]|$)/i.exec(address.replace(/[?#].*$/s, ""))?.[1]?.toLowerCase() ?? "";
  const types: StreamSource["types"] = sources[kind].types;
  return (types[ending] ?? []).some((type) => playable(type, media));
}

const answers = new Map<string, boolean>();
let element: HTMLVideoElement | undefined;

function probe(): HTMLVideoElement {
  element ??= document.createElement("video");
  return element;
}

/** Lists check thousands of addresses, so the browser is asked only once per type. */
function playable(type: string, media: HTMLMediaElement): boolean {
  const known = answers.get(type);
  if (known !== undefined) return known;
  const answer = media.canPlayType(type) !== "";
  answers.set(type, answer);
  return answer;
}
