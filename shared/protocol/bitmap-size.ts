/**
 * Reads the size of a bitmap before it is decoded, because a few kilobytes can contain a hundred million pixels. The
 * account server checks icons with this, and pages check pictures in files from other people.
 */
import type { IconFormat } from "./icons.ts";

export type BitmapFormat = Exclude<IconFormat, "svg">;

/** In pixels */
export interface BitmapSize {
  readonly width: number;
  readonly height: number;
}

/** The limits for background pictures, in bytes as for uploads, and in pixels, which need 256 MB of memory */
export const MAX_BACKGROUND_BYTES = 5 * 1024 * 1024;
export const MAX_BACKGROUND_PIXELS = 64_000_000;

/** Skips segments until the frame. Browsers ignore other data between segments, but this doesn't. */
function jpgSize(bytes: DataView): BitmapSize | undefined {
  for (let position = 2; ; position += 2 + bytes.getUint16(position + 2)) {
    while (bytes.getUint8(position + 1) === 0xff) position++;
    const marker = bytes.getUint8(position + 1);
    if (bytes.getUint8(position) !== 0xff || marker < 0xc0 || (marker >= 0xd0 && marker <= 0xda)) return undefined;
    const isFrame = marker < 0xd0 && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return { width: bytes.getUint16(position + 7), height: bytes.getUint16(position + 5) };
  }
}

/** The frames of an animation can be larger than the size in the header. Browsers then enlarge the picture. */
function gifSize(bytes: DataView): BitmapSize {
  const byteAt = (place: number) => (place < bytes.byteLength ? bytes.getUint8(place) : 0);
  const paletteAt = (flags: number) => (byteAt(flags) & 0x80 ? 3 << ((byteAt(flags) & 7) + 1) : 0);
  let [width, height] = [bytes.getUint16(6, true), bytes.getUint16(8, true)];
  let position = 13 + paletteAt(10);
  while (byteAt(position) === 0x21 || byteAt(position) === 0x2c) {
    if (byteAt(position) === 0x2c) {
      const number = (offset: number) => bytes.getUint16(position + offset, true);
      width = Math.max(width, number(1) + number(5));
      height = Math.max(height, number(3) + number(7));
      position += 9 + paletteAt(position + 9);
    }
    position += 2;
    // The data consists of blocks that start with their length. The last one is empty.
    while (byteAt(position)) position += byteAt(position) + 1;
    position++;
  }
  return { width, height };
}

function webpSize(bytes: DataView): BitmapSize | undefined {
  const short = (place: number) => bytes.getUint16(place, true);
  const kind = String.fromCharCode(...[12, 13, 14, 15].map((place) => bytes.getUint8(place)));
  if (kind === "VP8X") {
    const side = (place: number) => short(place) + (bytes.getUint8(place + 2) << 16) + 1;
    return { width: side(24), height: side(27) };
  }
  if (kind === "VP8 ") return { width: short(26) & 0x3fff, height: short(28) & 0x3fff };
  if (kind !== "VP8L") return undefined;
  const sides = bytes.getUint32(21, true);
  return { width: (sides & 0x3fff) + 1, height: ((sides >> 14) & 0x3fff) + 1 };
}

const SIZES: { readonly [Format in BitmapFormat]: (bytes: DataView) => BitmapSize | undefined } = {
  gif: gifSize,
  // Each side is stored in one byte, and browsers don't draw larger pictures from it.
  ico: () => ({ width: 256, height: 256 }),
  jpg: jpgSize,
  png: (bytes) => ({ width: bytes.getUint32(16), height: bytes.getUint32(20) }),
  webp: webpSize,
};

/** Returns undefined if the data doesn't contain the size. */
export function bitmapSize(content: Uint8Array, format: BitmapFormat): BitmapSize | undefined {
  try {
    return SIZES[format](new DataView(content.buffer, content.byteOffset, content.byteLength));
  } catch (error) {
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}
