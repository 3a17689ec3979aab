import { inflateSync } from "node:zlib";
import { expect, it } from "vitest";
import { bitmapSize } from "../../shared/protocol/index.ts";
import { asBitmap, pictureFormat } from "./pictures.ts";

const svg = (content: string) =>
  Buffer.from(`<!-- By hand --><svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 40">${content}</svg>`);
const square = '<path id="c0" fill="red" d="M0 0h20v20H0z"/>';

it("converts an SVG image to a bitmap, but not one that would freeze pages, lacks its letters or is empty", async () => {
  const copies = Array.from({ length: 12 }, (_, index) => {
    return `<g id="c${index + 1}">${`<use href="#c${index}" x="1"/>`.repeat(10)}</g>`;
  });
  const effect = '<filter id="a" x="-9" y="-9" width="99" height="99"><feGaussianBlur stdDeviation="9"/></filter>';
  const effects = `${'<g filter="url(#a)">'.repeat(90)}${square}${"</g>".repeat(90)}`;
  const strokes = `<path stroke="red" stroke-width="99" d="M0 0${"q1e9 1 9 1e9".repeat(5000)}"/>`;
  const drawings = [
    square + copies.join(""),
    effect + effects,
    strokes,
    `${square}<text>&#x1f3af;</text>`,
    "",
    "<g>",
    square,
  ];
  const [last, ...others] = (await Promise.all(drawings.map((drawing) => asBitmap(svg(drawing))))).reverse();
  expect(others).toEqual(others.map(() => undefined));
  expect(bitmapSize(last!, "png")).toEqual({ width: 64, height: 128 });
  const points = inflateSync(last!.subarray(last!.indexOf("IDAT") + 4));
  expect([...points.subarray(1, 5)]).toEqual([255, 0, 0, 255]);
});

const word = (number: number) => [number & 255, number >> 8];
const png = (side: number) => ["\x89PNG\r\n\x1a\n\0\0\0\rIHDR", [0, 0, ...word(side).reverse(), 0, 0, 0, 1]];
const jpgFrame = (side: number) => [[0xff, 0xc0, 0, 17, 8, 0, 1, ...word(side).reverse()]];
const gif = (side: number) => ["GIF89a", word(side), [1, 0, 0x80, 0, 0], "colour"];
const gifFrame = (side: number) => [[0x2c, 0, 0, 0, 0, 1, 0, ...word(side), 0, 2, 1, 0, 0]];
const webp = (kind: string, bytes: number[]) => [`RIFF\0\0\0\0WEBP${kind}\0\0\0\0`, bytes];
const bytes = (parts: (string | number[])[]) =>
  Buffer.concat(parts.map((part) => (typeof part === "string" ? Buffer.from(part, "latin1") : Buffer.from(part))));

/** The length of the longer side, in pixels */
it.each<[string, string | undefined, (string | number[])[]]>([
  ["2048", "png", png(2048)],
  ["2049", undefined, png(2049)],
  ["2048 after another segment", "jpg", ["\xff\xd8\xff\xe0\0\x04ab", ...jpgFrame(2048)]],
  ["2049 after another segment", undefined, ["\xff\xd8\xff\xe0\0\x04ab", ...jpgFrame(2049)]],
  [
    "9000 in a place that only browsers read",
    undefined,
    ["\xff\xd8\xff\xe0\0\x04ab\0", ...jpgFrame(9000), ...jpgFrame(9)],
  ],
  ["2048 in an animation", "gif", [...gif(2048), "!\xf9\x01a\0", ...gifFrame(2048), ...gifFrame(9), ";"]],
  ["2049 in an animation", undefined, [...gif(9), "!\xf9\x01a\0", ...gifFrame(9), ...gifFrame(2049), ";"]],
  ["2049 in its header", undefined, [...gif(2049), ";"]],
  ["2048 with all features", "webp", webp("VP8X", [0, 0, 0, 0, 255, 7, 0, 0, 0, 0])],
  ["2049 with all features", undefined, webp("VP8X", [0, 0, 0, 0, 0, 0, 0, 0, 8, 0])],
  ["2048 with lossy compression", "webp", webp("VP8 ", [0, 0, 0, 0x9d, 1, 0x2a, 0, 8, 1, 0])],
  ["2049 with lossy compression", undefined, webp("VP8 ", [0, 0, 0, 0x9d, 1, 0x2a, 1, 0, 1, 8])],
  ["2048 with lossless compression", "webp", webp("VP8L", [0x2f, 255, 7, 0, 0])],
  ["2049 with lossless compression", undefined, webp("VP8L", [0x2f, 0, 8, 0, 0])],
  ["unknown", undefined, ["\x89PNG\r\n\x1a\n"]],
])("accepts a bitmap by its size: %s", (_, format, parts) => {
  expect(pictureFormat(bytes(parts))).toBe(format);
});
