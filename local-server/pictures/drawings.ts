/**
 * SVG images from outside. A few hundred bytes of SVG can keep a browser busy for minutes, and it is impossible to tell
 * from the text. So pages never get to see them: each one is rendered here once, and only a small bitmap is stored.
 */
import { Worker } from "node:worker_threads";

/** The first element has to be `svg`, after comments and declarations. */
const START = /^[^<]*(?:<[?!][^>]*>[^<]*)*<svg[\s>]/i;
const TEXT = /<text[\s>]/i;
/** The only font here has Latin letters. Other characters would become empty boxes. */
const OTHER_SIGNS = /[\x80-\xff]|&#/;

/**
 * In milliseconds. Ordinary images take only a few. Loading the renderer can take seconds on a busy machine, and isn't
 * included.
 */
const TIME_LIMIT = 1000;

let last: Promise<unknown> = Promise.resolve();

/**
 * Renders an SVG image as a PNG, one at a time. Resolves with undefined if the content isn't SVG, shows nothing or
 * takes too long. Rejects if the renderer doesn't work at all.
 */
export async function renderSvg(content: Buffer): Promise<Buffer | undefined> {
  const text = content.toString("latin1");
  if (!START.test(text) || (TEXT.test(text) && OTHER_SIGNS.test(text))) return undefined;
  const bitmap = last.then(() => draw(content));
  last = bitmap.catch((error: unknown) => console.error("Drawings can't be converted to bitmaps.", error));
  return bitmap;
}

/** Every image gets its own thread, so that it can't affect the next one. */
function draw(drawing: Buffer): Promise<Buffer | undefined> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL("./drawing-worker.mjs", import.meta.url), { workerData: drawing });
    worker.on("message", (message: "begins" | Uint8Array) => {
      if (message === "begins") setTimeout(() => worker.terminate(), TIME_LIMIT).unref();
      else resolve(Buffer.from(message));
    });
    // This isn't caused by the image but by the renderer, such as a missing package.
    worker.on("error", reject);
    worker.once("exit", () => resolve(undefined));
    // The server doesn't wait for this thread when it exits. Adding a "message" listener later would undo this.
    worker.unref();
  });
}
