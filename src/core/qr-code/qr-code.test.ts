/*
 * Checks the modules of whole codes against stored digests, the limit of the text length, and how
 * the picture treats unusable options.
 */
import { createHash } from "node:crypto";
import { expect, it } from "vitest";
import { createQrSvgDataUri } from "./index.ts";
import { qrMatrix } from "./qr-matrix.ts";

// Each of these codes has been checked with an independent scanner.
it.each([
  ["a", 21, "e8ab680854e4019c"],
  ["https://dovenix.example/w/küche", 29, "695b6788e9192692"],
  ["x".repeat(150), 49, "9782fa7f0642d3e6"],
  ["x".repeat(2331), 177, "b79a2ade5122c29e"],
])("draws the code of %.40s", (text, side, digest) => {
  const matrix = qrMatrix(text);
  const rows = matrix.map((modules) => modules.map(Number).join("")).join("\n");
  expect([matrix.length, createHash("sha256").update(rows).digest("hex").slice(0, 16)]).toEqual([side, digest]);
});

it("refuses texts that are too long for a code", () => {
  // The largest version has room for 2334 data bytes, and its header takes 2.5, so 2331 bytes fit
  // and 2332 don't.
  expect(() => qrMatrix("x".repeat(2332))).toThrow(RangeError);
});

it("creates a picture in the given colors", async () => {
  expect(await createQrSvgDataUri("")).toBe("");
  const picture = async (options: Parameters<typeof createQrSvgDataUri>[1]) => {
    const address = await createQrSvgDataUri("a", options);
    return decodeURIComponent(address.replace("data:image/svg+xml;charset=UTF-8,", ""));
  };
  // None of these values is usable: both colors fall back to the defaults, and the opacity isn't a
  // number and becomes 1.
  const plain = await picture({ codeColor: "red", backgroundColor: '"/><script>', backgroundOpacity: "much" });
  expect(plain).toBe(await picture({}));
  // 21 modules of 4 units and an edge of 4 on both sides make 92.
  expect(plain).toMatch(
    /viewBox="0 0 92 92".*fill="#ffffff" fill-opacity="1".*d="M4,4l4,0 0,4 -4,0 0,-4z .*fill="#000000"/,
  );
  expect(await picture({ codeColor: "#AB12cd", backgroundOpacity: -1 })).toMatch(/fill-opacity="0".*fill="#AB12cd"/);
});
