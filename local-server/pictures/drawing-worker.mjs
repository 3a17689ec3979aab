/** Renders an SVG image for `drawings.ts`. Worker threads don't support TypeScript, so this file runs as it is. */
import { readFileSync } from "node:fs";
import { setFlagsFromString } from "node:v8";
import { parentPort, workerData } from "node:worker_threads";
import { initWasm, Resvg } from "@resvg/resvg-wasm";

/** In pixels */
const MAX_SIDE = 128;

/** @param {string} name A file of an installed package */
const read = (name) => readFileSync(new URL(import.meta.resolve(name)));

// Some images request gigabytes. The limit is 128 MB, in pages of 64 KB.
setFlagsFromString("--wasm-max-mem-pages=2048");
// Lazy compilation would take most of the time available for an image.
setFlagsFromString("--no-wasm-lazy-compilation");
// Synchronous, because threads exit while others compile for them
await initWasm(new WebAssembly.Module(read("@resvg/resvg-wasm/index_bg.wasm")));

const font = {
  fontBuffers: [read("@fontsource-variable/inter/files/inter-latin-wght-normal.woff2")],
  serifFamily: "Inter",
};

parentPort?.postMessage("begins");
try {
  const { height, width } = new Resvg(workerData);
  const mode = width > height ? "width" : "height";
  const picture = new Resvg(workerData, { fitTo: { mode, value: MAX_SIDE }, font }).render();
  if (picture.pixels.some((value) => value)) parentPort?.postMessage(picture.asPng());
} catch {
  // It can't be parsed, or needs too much.
}
