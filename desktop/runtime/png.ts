/**
 * Converts PNG files to pixels and back, as far as icons and screenshots need it. Interlaced pictures aren't supported.
 */
import { crc32, deflateSync, inflateSync } from "node:zlib";

/**
 * Rows run from top to bottom without padding, so the pixel at (x, y) starts at byte (y * width +
 * x) * 4. `decodePng` returns this layout and `encodePng` expects it.
 */
export interface Pixels {
  width: number;
  height: number;
  /** Four bytes per pixel: red, green, blue and alpha, not premultiplied */
  data: Uint8Array;
}

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
/** Number of channels by color type */
const CHANNELS: Record<number, number> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 };
/**
 * Samples of this color type are indexes into the PLTE chunk, so they must not be scaled like
 * brightness values.
 */
const PALETTE = 3;
/** Larger than any of our pictures. Prevents damaged headers from allocating gigabytes. */
const MAX_PIXELS = 100_000_000;

export function isPng(file: Buffer): boolean {
  return file.subarray(0, 8).equals(SIGNATURE);
}

/** Reads a file. Throws if it is damaged or interlaced. */
export function decodePng(file: Buffer): Pixels {
  if (!isPng(file)) throw new Error("This isn't a PNG file.");
  // Chunks are collected by type in file order, because the compressed picture may be split over
  // several IDAT chunks that form one stream.
  const chunks = new Map<string, Buffer[]>();
  // Besides its content, a chunk takes 12 bytes: length, type and checksum, 4 bytes each.
  for (let at = 8; at + 12 <= file.length; ) {
    const length = file.readUInt32BE(at);
    const type = file.toString("latin1", at + 4, at + 8);
    chunks.set(type, [...(chunks.get(type) ?? []), file.subarray(at + 8, at + 8 + length)]);
    at += length + 12;
  }
  const header = chunks.get("IHDR")?.[0];
  if (!header || header.length < 13) throw new Error("The PNG file has no header.");
  const width = header.readUInt32BE(0);
  const height = header.readUInt32BE(4);
  const [depth = 0, colorType = 0] = header.subarray(8);
  const channels = CHANNELS[colorType];
  // An unknown color type has no entry in `CHANNELS`. This check precedes the allocations that
  // depend on the size.
  if (!channels || !width || !height || width * height > MAX_PIXELS)
    throw new Error("The PNG file's header is damaged.");
  if (header[12]) throw new Error("Interlaced PNG files can't be read.");

  const bitsPerPixel = channels * depth;
  // Rows are padded to whole bytes: 10 pixels with 1 bit each take 2 bytes.
  const rowLength = Math.ceil((width * bitsPerPixel) / 8);
  const packed = inflateSync(Buffer.concat(chunks.get("IDAT") ?? []));
  if (packed.length < height * (rowLength + 1)) throw new Error("The PNG file ends too early.");
  // Filters refer to the byte one pixel earlier: 4 bytes back for 8-bit RGBA, 6 for 16-bit RGB,
  // and 1 if several pixels share a byte.
  const rows = unfilter(packed, height, rowLength, Math.max(1, bitsPerPixel >> 3));

  const palette = chunks.get("PLTE")?.[0] ?? Buffer.alloc(0);
  const transparency = chunks.get("tRNS")?.[0];
  // Stretches small depths to the range 0 to 255: the factor is 255 for 1 bit, 85 for 2, 17 for 4
  // and 1 for 8.
  const scale = colorType === PALETTE ? 1 : 255 / (2 ** Math.min(depth, 8) - 1);
  /** Returns a value in a row. Of 16-bit values, only the upper half is used. */
  const sample = (row: number, index: number): number => {
    if (depth === 16) return rows[row * rowLength + index * 2] ?? 0;
    // The leftmost sample is in the highest bits. With depth 4 and index 3, `bit` is 12, so the
    // lower half of the second byte is read without a shift.
    const bit = index * depth;
    const byte = rows[row * rowLength + (bit >> 3)] ?? 0;
    return ((byte >> (8 - depth - (bit & 7))) & (2 ** depth - 1)) * scale;
  };
  // A single color can be declared as transparent, with the color depth of the file.
  const clear = transparency && colorType !== PALETTE ? keyColor(transparency, channels, depth, scale) : undefined;

  const data = new Uint8Array(width * height * 4);
  for (let y = 0, to = 0; y < height; y++) {
    for (let x = 0; x < width; x++, to += 4) {
      const at = x * channels;
      const first = sample(y, at);
      if (colorType === PALETTE) {
        data.set(palette.subarray(first * 3, first * 3 + 3), to);
        // The tRNS chunk may be shorter than the palette. Colors without an entry are opaque.
        data[to + 3] = transparency?.[first] ?? 255;
        continue;
      }
      const isGray = channels < 3;
      const [green, blue] = isGray ? [first, first] : [sample(y, at + 1), sample(y, at + 2)];
      const isClear = clear && clear[0] === first && (isGray || (clear[1] === green && clear[2] === blue));
      data[to] = first;
      data[to + 1] = green;
      data[to + 2] = blue;
      data[to + 3] = channels === 2 || channels === 4 ? sample(y, at + channels - 1) : isClear ? 0 : 255;
    }
  }
  return { width, height, data };
}

/**
 * The chunk holds two bytes per channel. The result must be comparable to what `sample` returns:
 * the upper byte at depth 16, otherwise the scaled lower byte, such as 10 * 17 = 170 at depth 4.
 */
function keyColor(transparency: Buffer, channels: number, depth: number, scale: number): number[] {
  return Array.from({ length: channels }, (_, channel) =>
    depth === 16 ? (transparency[channel * 2] ?? 0) : (transparency[channel * 2 + 1] ?? 0) * scale,
  );
}

/** Reverses the filters with which the rows were encoded. */
function unfilter(packed: Buffer, height: number, rowLength: number, pixelLength: number): Uint8Array {
  const rows = new Uint8Array(height * rowLength);
  for (let y = 0; y < height; y++) {
    const from = y * (rowLength + 1);
    const filter = packed[from];
    const start = y * rowLength;
    for (let x = 0; x < rowLength; x++) {
      // The neighbors are read from `rows`, not from `packed`, because the filters refer to
      // restored bytes. Outside the picture they count as 0.
      const left = x >= pixelLength ? (rows[start + x - pixelLength] ?? 0) : 0;
      const up = y > 0 ? (rows[start + x - rowLength] ?? 0) : 0;
      const corner = y > 0 && x >= pixelLength ? (rows[start + x - rowLength - pixelLength] ?? 0) : 0;
      let guess = 0;
      if (filter === 1) guess = left;
      else if (filter === 2) guess = up;
      else if (filter === 3) guess = (left + up) >> 1;
      else if (filter === 4) {
        // The neighbor closest to `sum` wins, and ties prefer left, then up. With left 10, up 20
        // and corner 15, the sum is 15 and the corner is chosen.
        const sum = left + up - corner;
        const [toLeft, toUp, toCorner] = [Math.abs(sum - left), Math.abs(sum - up), Math.abs(sum - corner)];
        guess = toLeft <= toUp && toLeft <= toCorner ? left : toUp <= toCorner ? up : corner;
      }
      // The typed array keeps the lowest 8 bits, which the filters rely on: 250 + 10 is stored as
      // 4.
      rows[start + x] = (packed[from + 1 + x] ?? 0) + guess;
    }
  }
  return rows;
}

export function encodePng({ width, height, data }: Pixels): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Depth 8 and color type 6, which is RGBA. The three remaining bytes stay 0, so the file isn't
  // interlaced.
  header.set([8, 6], 8);
  const rows = Buffer.alloc(height * (width * 4 + 1));
  // The first byte of a row stays 0, which means that the row has no filter.
  for (let y = 0; y < height; y++) rows.set(data.subarray(y * width * 4, (y + 1) * width * 4), y * (width * 4 + 1) + 1);
  return Buffer.concat([SIGNATURE, chunk("IHDR", header), chunk("IDAT", deflateSync(rows)), chunk("IEND")]);
}

function chunk(type: string, content: Buffer = Buffer.alloc(0)): Buffer {
  const body = Buffer.concat([Buffer.from(type, "latin1"), content]);
  const framed = Buffer.alloc(body.length + 8);
  // The length counts the content alone, whereas the checksum also covers the type.
  framed.writeUInt32BE(content.length, 0);
  framed.set(body, 4);
  framed.writeUInt32BE(crc32(body), body.length + 4);
  return framed;
}
