/**
 * Tells how large a browser draws a bitmap, before any browser does: a few kilobytes can hold a hundred million points. What can't
 * be read counts as endless.
 */
import type { IconFormat } from "../../shared/protocol/index.ts";

type BitmapFormat = Exclude<IconFormat, "svg">;

const ENDLESS = Number.POSITIVE_INFINITY;

/** Segment follows segment up to the frame. Where something else lies between, browsers look for the next one. */
function jpgSide(bytes: Buffer): number {
  for (let position = 2; ; position += 2 + bytes.readUInt16BE(position + 2)) {
    while (bytes[position + 1] === 0xff) position++;
    const marker = bytes[position + 1] ?? 0;
    if (bytes[position] !== 0xff || marker < 0xc0 || (marker >= 0xd0 && marker <= 0xda)) return ENDLESS;
    const isFrame = marker < 0xd0 && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return Math.max(bytes.readUInt16BE(position + 5), bytes.readUInt16BE(position + 7));
  }
}

/** The pictures of an animation may be larger than the header says, and enlarge the whole. */
function gifSide(bytes: Buffer): number {
  const paletteAt = (flags: number) => ((bytes[flags] ?? 0) & 0x80 ? 3 << (((bytes[flags] ?? 0) & 7) + 1) : 0);
  let side = Math.max(bytes.readUInt16LE(6), bytes.readUInt16LE(8));
  let position = 13 + paletteAt(10);
  while (bytes[position] === 0x21 || bytes[position] === 0x2c) {
    if (bytes[position] === 0x2c) {
      const [left, top, width, height] = [1, 3, 5, 7].map((offset) => bytes.readUInt16LE(position + offset));
      side = Math.max(side, left! + width!, top! + height!);
      position += 9 + paletteAt(position + 9);
    }
    position += 2;
    // The content comes in pieces that tell their length, and ends with an empty one.
    while (bytes[position]) position += bytes[position]! + 1;
    position++;
  }
  return side;
}

function webpSide(bytes: Buffer): number {
  const kind = bytes.toString("latin1", 12, 16);
  if (kind === "VP8X") return Math.max(bytes.readUIntLE(24, 3), bytes.readUIntLE(27, 3)) + 1;
  if (kind === "VP8 ") return Math.max(bytes.readUInt16LE(26) & 0x3fff, bytes.readUInt16LE(28) & 0x3fff);
  if (kind !== "VP8L") return ENDLESS;
  const sides = bytes.readUInt32LE(21);
  return Math.max(sides & 0x3fff, (sides >> 14) & 0x3fff) + 1;
}

const SIDES: { readonly [Format in BitmapFormat]: (bytes: Buffer) => number } = {
  gif: gifSide,
  // It has a byte for each side, and browsers draw no picture in it that is larger.
  ico: () => 256,
  jpg: jpgSide,
  png: (bytes) => Math.max(bytes.readUInt32BE(16), bytes.readUInt32BE(20)),
  webp: webpSide,
};

/** The longer side of a bitmap, in points. */
export function longerSide(content: Uint8Array, format: BitmapFormat): number {
  try {
    return SIDES[format](Buffer.from(content.buffer, content.byteOffset, content.length));
  } catch (error) {
    // It ends before it has told its size.
    if (error instanceof RangeError) return ENDLESS;
    throw error;
  }
}
