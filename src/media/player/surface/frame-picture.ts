/** Cuts a square out of the current frame of a player, without black bars. */
import type { Box } from "./panel-placement.ts";

const SAMPLE_WIDTH = 160;
/** A pixel counts as dark if all of its channels are below this. */
const DARK = 24;
/** The fraction of pixels that must be dark for a line to belong to a bar */
const BAR_SHARE = 0.9;
/** If the detected picture is a smaller fraction than this, the whole frame is used. */
const MIN_SHARE = 0.2;
const LARGEST_SIDE = 512;

interface FrameSource {
  node: HTMLCanvasElement | HTMLVideoElement;
  width: number;
  height: number;
  /** The page has drawn it itself, so reading it is allowed. */
  local: boolean;
}

/** From the first position to the one after the last */
type Span = readonly [start: number, end: number];

/** The element that shows the player's picture, if it can be drawn */
function frameSource(host: HTMLElement): FrameSource | null {
  const canvas = host.querySelector<HTMLCanvasElement>(".linkDetailsEmbed canvas");
  if (canvas && canvas.style.visibility !== "hidden" && canvas.width && canvas.height) {
    return { node: canvas, width: canvas.width, height: canvas.height, local: true };
  }
  const video = host.querySelector("video");
  if (!video || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA || !video.videoWidth || !video.videoHeight) {
    return null;
  }
  return { node: video, width: video.videoWidth, height: video.videoHeight, local: false };
}

function draw({ node }: FrameSource, from: Box, width: number, height: number) {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  context.drawImage(node, from.x, from.y, from.width, from.height, 0, 0, width, height);
  return { canvas, context };
}

const isRefused = (error: unknown) => error instanceof DOMException && error.name === "SecurityError";

/** Whether the page may read the current picture */
export function canCaptureFrame(host: HTMLElement): boolean {
  const source = frameSource(host);
  if (!source || source.local) return source !== null;
  try {
    const { data } = draw(source, { x: 0, y: 0, width: 1, height: 1 }, 1, 1).context.getImageData(0, 0, 1, 1);
    // If no frame of the video has loaded yet, nothing is drawn, so reading it doesn't fail either.
    return data[3] !== 0;
  } catch (error) {
    if (!isRefused(error)) console.warn("[media player] The picture can't be read.", error);
    return false;
  }
}

/** The longest run of positions that pass; the first one if several are equal */
export function longestRun(count: number, passes: (place: number) => boolean): Span | null {
  let best: Span | null = null;
  let start = 0;
  for (let place = 0; place <= count; place++) {
    if (place < count && passes(place)) continue;
    if (place > start && (!best || place - start > best[1] - best[0])) best = [start, place];
    start = place + 1;
  }
  return best;
}

/** The position of the picture between its black bars, in pixels of the sample; null if it can't be detected */
export function findPicture({ data, height, width }: Pick<ImageData, "data" | "height" | "width">): Box | null {
  const isDark = (x: number, y: number) => {
    const at = (y * width + x) * 4;
    return data[at]! < DARK && data[at + 1]! < DARK && data[at + 2]! < DARK;
  };
  const count = (start: number, end: number, passes: (place: number) => boolean) => {
    let found = 0;
    for (let place = start; place < end; place++) if (passes(place)) found++;
    return found;
  };
  const rows = longestRun(height, (y) => count(0, width, (x) => isDark(x, y)) < BAR_SHARE * width);
  if (!rows) return null;
  const [top, bottom] = rows;
  const columns = longestRun(width, (x) => count(top, bottom, (y) => isDark(x, y)) < BAR_SHARE * (bottom - top));
  if (!columns) return null;
  const [left, right] = columns;
  if (right - left < MIN_SHARE * width || bottom - top < MIN_SHARE * height) return null;
  return { x: left, y: top, width: right - left, height: bottom - top };
}

function cropOf(source: FrameSource): Box {
  const whole = { x: 0, y: 0, width: source.width, height: source.height };
  const width = Math.min(SAMPLE_WIDTH, source.width);
  const height = Math.max(1, Math.round((source.height * width) / source.width));
  const picture = findPicture(draw(source, whole, width, height).context.getImageData(0, 0, width, height));
  if (!picture) return whole;
  const across = (x: number) => Math.round((x * source.width) / width);
  const down = (y: number) => Math.round((y * source.height) / height);
  const x = across(picture.x);
  const y = down(picture.y);
  return { x, y, width: across(picture.x + picture.width) - x, height: down(picture.y + picture.height) - y };
}

/** The current frame as a PNG; null if there is none or the page may not read it */
export async function captureFrame(host: HTMLElement): Promise<Blob | null> {
  const source = frameSource(host);
  if (!source) return null;
  try {
    const crop = cropOf(source);
    const side = Math.min(crop.width, crop.height);
    const square = {
      x: crop.x + Math.round((crop.width - side) / 2),
      y: crop.y + Math.round((crop.height - side) / 2),
      width: side,
      height: side,
    };
    const size = Math.min(LARGEST_SIDE, side);
    const { canvas } = draw(source, square, size, size);
    return await new Promise((resolve) => canvas.toBlob(resolve, "image/png"));
  } catch (error) {
    if (isRefused(error)) return null;
    throw error;
  }
}
