import { deflateSync } from "node:zlib";
import { expect, it } from "vitest";
import { nativeImage } from "./native-image.ts";
import { decodePng, encodePng } from "./png.ts";

/** Returns a PNG file with this color type. Its rows are given with their filter bytes; checksums are not needed. */
function png(
  width: number,
  height: number,
  depth: number,
  type: number,
  rows: number[],
  more: [string, number[]][] = [],
) {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([depth, type], 8);
  const chunk = (name: string, content: Uint8Array) => {
    const length = Buffer.alloc(4);
    length.writeUInt32BE(content.length);
    return Buffer.concat([length, Buffer.from(name), content, Buffer.alloc(4)]);
  };
  return Buffer.concat([
    Buffer.from("\x89PNG\r\n\x1a\n", "latin1"),
    chunk("IHDR", header),
    ...more.map(([name, content]) => chunk(name, Buffer.from(content))),
    chunk("IDAT", deflateSync(Buffer.from(rows))),
    chunk("IEND", Buffer.alloc(0)),
  ]);
}

it.each([
  ["grayscale, 1 bit", png(3, 1, 1, 0, [0, 0b10100000]), [255, 255, 255, 255, 0, 0, 0, 255, 255, 255, 255, 255]],
  ["grayscale with alpha", png(1, 1, 8, 4, [0, 100, 50]), [100, 100, 100, 50]],
  [
    "colors, one of them transparent",
    png(2, 1, 8, 2, [0, 1, 2, 3, 4, 5, 6], [["tRNS", [0, 1, 0, 2, 0, 3]]]),
    [1, 2, 3, 0, 4, 5, 6, 255],
  ],
  [
    "palette, 4 bits",
    png(
      2,
      1,
      4,
      3,
      [0, 0x10],
      [
        ["PLTE", [1, 2, 3, 4, 5, 6]],
        ["tRNS", [9]],
      ],
    ),
    [4, 5, 6, 255, 1, 2, 3, 9],
  ],
  ["16 bits", png(1, 1, 16, 6, [0, 10, 1, 20, 1, 30, 1, 40, 1]), [10, 20, 30, 40]],
  // Each row uses another filter: the pixel to the left, the one above, their average, or the closest of three.
  [
    "all filters",
    png(2, 5, 8, 0, [0, 10, 20, 1, 10, 5, 2, 1, 1, 3, 5, 5, 4, 1, 1]),
    [10, 20, 10, 15, 11, 16, 10, 18, 11, 19].flatMap((gray) => [gray, gray, gray, 255]),
  ],
])("reads %s", (_name, file, pixels) => {
  expect([...decodePng(file).data]).toEqual(pixels);
});

it("can read the files that it writes, and rejects damaged and interlaced files", () => {
  const data = Uint8Array.from({ length: 7 * 5 * 4 }, (_, index) => (index * 37) % 256);
  expect(decodePng(encodePng({ width: 7, height: 5, data }))).toEqual({ width: 7, height: 5, data });
  const file = png(1, 1, 8, 0, [0, 1]);
  expect(() => decodePng(file.subarray(0, 20))).toThrow("header");
  expect(() => decodePng(png(2, 2, 8, 0, [0, 1]))).toThrow("too early");
  file[28] = 1;
  expect(() => decodePng(file)).toThrow("Interlaced");
});

it("returns bitmaps in Electron's byte order, with colors premultiplied by alpha", () => {
  const image = nativeImage.createFromBuffer(
    encodePng({ width: 2, height: 1, data: new Uint8Array([200, 100, 0, 128, 9, 9, 9, 0]) }),
  );
  expect([...image.toBitmap()]).toEqual([0, 50, 100, 128, 0, 0, 0, 0]);
  const copy = nativeImage.createFromBitmap(image.toBitmap(), image.getSize());
  expect([...copy.toBitmap()]).toEqual([...image.toBitmap()]);
  // The transparent pixel reduces the opacity by half, but doesn't affect the color.
  expect([...image.resize({ width: 1 }).toBitmap()]).toEqual([0, 25, 50, 64]);
  expect(nativeImage.createFromPath("/nowhere.png").isEmpty()).toBe(true);
});
