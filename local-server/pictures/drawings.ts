/**
 * Drawings from outside: some hundred bytes can keep a browser busy for minutes, and nobody can tell by their text which ones do. So no
 * page gets to see one. It is drawn here, once, and the small bitmap is what is kept.
 */
import { Worker } from "node:worker_threads";

/** The first element counts, after remarks and the like. */
const START = /^[^<]*(?:<[?!][^>]*>[^<]*)*<svg[\s>]/i;
const TEXT = /<text[\s>]/i;
/** The only font here has Latin letters. Others would come out as empty boxes. */
const OTHER_SIGNS = /[\x80-\xff]|&#/;

/** In milliseconds. Ordinary drawings take a few. Loading what draws them can take seconds on a busy machine, and doesn't count. */
const TIME_LIMIT = 1000;

let last: Promise<unknown> = Promise.resolve();

/**
 * The bitmap of a drawing, a PNG; nothing for what is no drawing, shows nothing or takes too long. They are drawn one after the other.
 * Rejects when nothing can be drawn here at all.
 */
export async function bitmapOfDrawing(content: Buffer): Promise<Buffer | undefined> {
  const text = content.toString("latin1");
  if (!START.test(text) || (TEXT.test(text) && OTHER_SIGNS.test(text))) return undefined;
  const bitmap = last.then(() => draw(content));
  last = bitmap.catch((error: unknown) => console.error("Drawings can't become bitmaps.", error));
  return bitmap;
}

/** A thread for each: whatever a drawing does to it, the next one has its own. */
function draw(drawing: Buffer): Promise<Buffer | undefined> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL("./drawing-worker.mjs", import.meta.url), { workerData: drawing });
    worker.on("message", (message: "begins" | Uint8Array) => {
      if (message === "begins") setTimeout(() => worker.terminate(), TIME_LIMIT).unref();
      else resolve(Buffer.from(message));
    });
    // None of the drawing's, but of what draws it, such as a package that is missing
    worker.on("error", reject);
    worker.once("exit", () => resolve(undefined));
    // A server that is told to end waits for no drawing. Whoever listens to messages later takes that back.
    worker.unref();
  });
}
