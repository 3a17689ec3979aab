import { expect, it } from "vitest";
import { pictureFormat } from "./pictures.ts";

const svg = (content: string, start = "") => `${start}<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`;

it.each([
  svg(
    '<g fill="red"><path d="M0 0h9v9z"/></g>',
    '<?xml version="1.0" encoding="UTF-8"?><!-- Drawn by hand --><!DOCTYPE svg>',
  ),
  svg('<defs><linearGradient id="a"><stop offset="1"/></linearGradient></defs><text fill="url(#a)">A</text>'),
  svg(
    '<g class="a" style="fill: rgb(9, 9, 9)" transform="rotate(9)"/>',
    "<!-- Made with a pen (https://a.example) -->",
  ),
])("takes a drawing that any page can show: %s", (drawing) => {
  expect(pictureFormat(Buffer.from(drawing))).toBe("svg");
});

it.each([
  svg('<filter id="a"/>'),
  svg('<path id="a"/><use href="#a"/>'),
  svg('<s:use xmlns:s="http://www.w3.org/2000/svg" href="#a"/>'),
  svg("<g/>", '<!DOCTYPE svg [<!ENTITY a "b">]>'),
  svg("<g/>", '<?xml version="1.0" encoding="iso-2022-jp"?>'),
  svg("<g/>", '<?xml version="1.0"?><?xml-stylesheet href="#a"?>'),
  svg('<g style="FILTER: blur(9px)"/>'),
  svg('<g style="&#102;&#x69;lter: blur(9px)"/>'),
  svg('<path stroke-dasharray=".001"/>'),
  svg('<g style="f\\69lter: blur(9px)"/>'),
  svg('<g style="mask: linear-gradient(red, blue)"/>'),
  svg('<g style="background: url(da\tta:image/svg+xml,)"/>'),
  svg("<style>g { g { fill: red } }</style>"),
  svg('<g style="--a: red; --b: var(--a) var(--a)"/>'),
  svg('<g data-a="attr(data-b type(*)) attr(data-b type(*))" fill="attr(data-a type(*))"/>'),
  svg(`<text>a${`${"\u0316".repeat(40)}<!---->`.repeat(200)}</text>`),
  svg(`<text>${'<tspan unicode-bidi="embed">a'.repeat(900)}${"</tspan>".repeat(900)}</text>`),
  svg("<g/>".repeat(20_000)),
])("takes no drawing that could freeze a page: %.150s", (drawing) => {
  expect(pictureFormat(Buffer.from(drawing))).toBeUndefined();
});

const word = (number: number) => [number & 255, number >> 8];
const png = (side: number) => ["\x89PNG\r\n\x1a\n\0\0\0\rIHDR", [0, 0, ...word(side).reverse(), 0, 0, 0, 1]];
const jpgFrame = (side: number) => [[0xff, 0xc0, 0, 17, 8, 0, 1, ...word(side).reverse()]];
const gif = (side: number) => ["GIF89a", word(side), [1, 0, 0x80, 0, 0], "colour"];
const gifFrame = (side: number) => [[0x2c, 0, 0, 0, 0, 1, 0, ...word(side), 0, 2, 1, 0, 0]];
const webp = (kind: string, bytes: number[]) => [`RIFF\0\0\0\0WEBP${kind}\0\0\0\0`, bytes];
const bytes = (parts: (string | number[])[]) =>
  Buffer.concat(parts.map((part) => (typeof part === "string" ? Buffer.from(part, "latin1") : Buffer.from(part))));

/** With the longer side, in points. */
it.each<[string, string | undefined, (string | number[])[]]>([
  ["2048", "png", png(2048)],
  ["2049", undefined, png(2049)],
  ["2048 behind another segment", "jpg", ["\xff\xd8\xff\xe0\0\x04ab", ...jpgFrame(2048)]],
  ["2049 behind another segment", undefined, ["\xff\xd8\xff\xe0\0\x04ab", ...jpgFrame(2049)]],
  ["9000 where only a browser looks on", undefined, ["\xff\xd8\xff\xe0\0\x04ab\0", ...jpgFrame(9000), ...jpgFrame(9)]],
  ["2048 in an animation", "gif", [...gif(2048), "!\xf9\x01a\0", ...gifFrame(2048), ...gifFrame(9), ";"]],
  ["2049 in an animation", undefined, [...gif(9), "!\xf9\x01a\0", ...gifFrame(9), ...gifFrame(2049), ";"]],
  ["2049 by its header", undefined, [...gif(2049), ";"]],
  ["2048 with all features", "webp", webp("VP8X", [0, 0, 0, 0, 255, 7, 0, 0, 0, 0])],
  ["2049 with all features", undefined, webp("VP8X", [0, 0, 0, 0, 0, 0, 0, 0, 8, 0])],
  ["2048 with loss", "webp", webp("VP8 ", [0, 0, 0, 0x9d, 1, 0x2a, 0, 8, 1, 0])],
  ["2049 with loss", undefined, webp("VP8 ", [0, 0, 0, 0x9d, 1, 0x2a, 1, 0, 1, 8])],
  ["2048 without loss", "webp", webp("VP8L", [0x2f, 255, 7, 0, 0])],
  ["2049 without loss", undefined, webp("VP8L", [0x2f, 0, 8, 0, 0])],
  ["no size", undefined, ["\x89PNG\r\n\x1a\n"]],
])("takes a bitmap by its size: %s", (_, format, parts) => {
  expect(pictureFormat(bytes(parts))).toBe(format);
});
