/**
 * Reduces a picture to a maximum file size, by changing its format and dimensions as little as necessary. All pictures
 * that pages upload go through here. It records every attempt, and returns failures instead of throwing.
 */
import { q } from "../q/index.ts";
import {
  canReadCanvas,
  type DecodedImage,
  type DrawableImage,
  decodePicture,
  encodePicture,
  isTransparent,
  readAsDataUrl,
  renderPicture,
} from "./picture-tools.ts";

/** Keeps all pixels and their transparency. */
export const LOSSLESS = "image/png";
/** Smaller, with adjustable quality, but without transparency */
export const LOSSY = "image/jpeg";

export interface ImageOptimizationOptions {
  maxWidth?: number;
  maxHeight?: number;
  /** Smaller widths aren't tried. */
  minWidth?: number;
  minHeight?: number;
  targetBytes?: number;
  allowedFormats?: readonly string[];
  /** Whether pictures with transparent pixels may only be saved in the lossless format */
  preserveTransparency?: boolean;
  /** Qualities are tried in equal steps, starting with the highest. A step above 1 is a percentage. */
  maxQuality?: number;
  minQuality?: number;
  qualityDecrement?: number;
  /** Fractions of the largest size, tried from large to small; equal steps by default */
  scaleAttempts?: readonly number[];
  scaleDecrement?: number;
  minScale?: number;
  /** A lossy picture of at least this quality replaces a lossless one if it saves this fraction of the bytes. */
  jpegEquivalentQuality?: number;
  materialByteSavings?: number;
}

/** Replacements for parts of the work */
export interface ImageOptimizationHooks {
  decode?(source: Blob | string): Promise<DecodedImage>;
  render?(image: DrawableImage, width: number, height: number): Promise<HTMLCanvasElement>;
  /** The quality is null for the lossless format. */
  encode?(canvas: HTMLCanvasElement, mediaType: string, quality: number | null): Promise<Blob>;
  toDataUrl?(file: Blob): Promise<string>;
}

export interface ImageOptimizationAttempt {
  /** The requested type; "" if it didn't get that far */
  mediaType: string;
  width: number;
  height: number;
  scale: number;
  quality: number | null;
  /**
   * "too-small": the size was skipped. "other-type": the browser can't write the format. "failed": an error ended the
   * attempts.
   */
  status: "too-small" | "not-encoded" | "encoded" | "other-type" | "failed";
  error?: string;
  bytes?: number;
  returnedMediaType?: string;
}

interface ImageCandidate extends ImageOptimizationAttempt {
  blob: Blob;
  bytes: number;
  qualityScore: number;
}

export interface ImageOptimizationDiagnostics {
  targetBytes: number;
  /** The size of the smallest file, even if it didn't fit */
  smallestBytes: number | null;
  finalWidth: number | null;
  finalHeight: number | null;
  attemptedFormats: string[];
  minimumQualityReached: number | null;
  attemptCount: number;
}

interface Report {
  attempts: ImageOptimizationAttempt[];
  diagnostics: ImageOptimizationDiagnostics;
}

export interface OptimizedImage extends Report {
  ok: true;
  mediaType: string;
  /** As a data URL */
  data: string;
  blob: Blob;
  width: number;
  height: number;
  bytes: number;
  quality: number | null;
  scale: number;
}

export interface FailedOptimization extends Report {
  ok: false;
  code: "image_too_large";
  message: string;
}

export type ImageOptimizationResult = OptimizedImage | FailedOptimization;

const FAILURE = "Image optimization could not produce an allowed image under the target byte size.";

const round = (value: number) => Math.round(value * 10_000) / 10_000;

function whole(value: number | undefined, otherwise: number): number {
  const number = Math.floor(Number(value));
  return Number.isFinite(number) && number > 0 ? number : otherwise;
}

function clamped(value: number | undefined, otherwise: number, least: number, most: number): number {
  const number = Number(value);
  return Number.isFinite(number) ? Math.min(Math.max(number, least), most) : otherwise;
}

function mediaTypeOf(type: string): string {
  const plain = type.trim().toLowerCase();
  return plain === "image/jpg" ? LOSSY : plain;
}

/** Equal steps down to the minimum, which is always included */
function stepsDown(from: number, step: number, least: number): number[] {
  const values = [];
  for (let value = from; value >= least; value -= step) values.push(Math.max(least, round(value)));
  return [...new Set([...values, least])];
}

function normalize(options: ImageOptimizationOptions) {
  const maxQuality = clamped(options.maxQuality, 0.92, 0.01, 1);
  const minQuality = clamped(options.minQuality, 0.55, 0.01, maxQuality);
  const decrement = Number(options.qualityDecrement);
  const qualityStep = decrement > 0 && decrement < Infinity ? (decrement > 1 ? decrement / 100 : decrement) : 0.03;
  const minScale = clamped(options.minScale, 0.52, 0.01, 1);
  const given = (options.scaleAttempts ?? []).map(Number).filter((scale) => scale > 0 && scale <= 1);
  const scales = given.length
    ? [...new Set(given)]
    : stepsDown(1, clamped(options.scaleDecrement, 0.12, 0.01, 0.5), minScale);
  const formats = [...new Set((options.allowedFormats ?? []).map(mediaTypeOf).filter(Boolean))];
  return {
    maxWidth: whole(options.maxWidth, 1200),
    maxHeight: whole(options.maxHeight, 900),
    minWidth: whole(options.minWidth, 1),
    minHeight: whole(options.minHeight, 1),
    targetBytes: whole(options.targetBytes, 1024 * 1024),
    formats: formats.length ? formats : [LOSSLESS, LOSSY],
    preserveTransparency: options.preserveTransparency === true,
    qualities: stepsDown(maxQuality, clamped(qualityStep, 0.03, 0.01, 0.25), minQuality),
    scales: scales.sort((one, other) => other - one),
    equivalentQuality: clamped(options.jpegEquivalentQuality, 0.88, 0.01, 1),
    savings: clamped(options.materialByteSavings, 0.28, 0, 0.95),
  };
}

type Settings = ReturnType<typeof normalize>;

/** Compresses a picture, or a data URL of one, as much as necessary. */
export async function optimizeImage(
  source: Blob | string,
  options: ImageOptimizationOptions = {},
  hooks: ImageOptimizationHooks = {},
): Promise<ImageOptimizationResult> {
  const { decode = decodePicture, toDataUrl = readAsDataUrl } = hooks;
  const settings = normalize(options);
  const attempts: ImageOptimizationAttempt[] = [];
  const written: number[] = [];
  let decoded: DecodedImage | undefined;
  try {
    decoded = await decode(source);
    const [width, height] = sizeOf(decoded);
    const fit = Math.min(1, settings.maxWidth / width, settings.maxHeight / height);
    if (!canReadCanvas()) {
      const blob = typeof source === "string" ? q.dataUrlToBlob(source) : source;
      const [bytes, mediaType] = [blob.size, mediaTypeOf(blob.type)];
      const isUsable = fit === 1 && settings.formats.includes(mediaType) && bytes <= settings.targetBytes;
      if (!isUsable) throw new Error("The browser doesn't let this page convert pictures.");
      const unchanged = { mediaType, blob, width, height, scale: 1, bytes, quality: null };
      return { ok: true, data: await toDataUrl(blob), ...unchanged, ...report(attempts, written, settings) };
    }
    for (const step of settings.scales) {
      const scale = fit * step;
      const size = {
        width: Math.max(1, Math.round(width * scale)),
        height: Math.max(1, Math.round(height * scale)),
        scale,
      };
      if (size.width < settings.minWidth || size.height < settings.minHeight) {
        attempts.push({ mediaType: "", ...size, quality: null, status: "too-small" });
        continue;
      }
      const chosen = choose(await encodeAll(decoded.image, size, settings, hooks, attempts, written), settings);
      if (!chosen) continue;
      const { blob, bytes, mediaType, quality } = chosen;
      const data = await toDataUrl(blob);
      return { ok: true, mediaType, data, blob, ...size, bytes, quality, ...report(attempts, written, settings) };
    }
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    attempts.push({ mediaType: "", width: 0, height: 0, scale: 0, quality: null, status: "failed", error: message });
  } finally {
    decoded?.cleanup?.();
  }
  return { ok: false, code: "image_too_large", message: FAILURE, ...report(attempts, written, settings) };
}

function sizeOf({ height, image, width }: DecodedImage): [width: number, height: number] {
  const { naturalHeight, naturalWidth } = image as Partial<HTMLImageElement>;
  const { displayHeight, displayWidth } = image as Partial<VideoFrame>;
  const { height: ownHeight, videoHeight, videoWidth, width: ownWidth } = image as Partial<HTMLVideoElement>;
  const size = [
    width || naturalWidth || videoWidth || displayWidth || ownWidth,
    height || naturalHeight || videoHeight || displayHeight || ownHeight,
  ];
  if (!size[0] || !size[1]) throw new Error("Image dimensions could not be read.");
  return size as [number, number];
}

type Size = Pick<ImageOptimizationAttempt, "width" | "height" | "scale">;

/** Encodes one size in all formats. Returns the files that are small enough. */
async function encodeAll(
  image: DrawableImage,
  size: Size,
  { formats, preserveTransparency, qualities, targetBytes }: Settings,
  { encode = encodePicture, render = renderPicture }: ImageOptimizationHooks,
  attempts: ImageOptimizationAttempt[],
  written: number[],
): Promise<ImageCandidate[]> {
  const canvas = await render(image, size.width, size.height);
  const excludesLossy = preserveTransparency && formats.includes(LOSSY) && isTransparent(canvas);
  const candidates: ImageCandidate[] = [];
  for (const mediaType of formats) {
    if (excludesLossy && mediaType === LOSSY) continue;
    for (const quality of mediaType === LOSSLESS ? [null] : qualities) {
      const attempt = { mediaType, ...size, quality };
      let blob: Blob;
      try {
        blob = await encode(canvas, mediaType, quality);
      } catch (error) {
        const message = error instanceof Error ? error.message : String(error);
        attempts.push({ ...attempt, status: "not-encoded", error: message });
        continue;
      }
      const returnedMediaType = mediaTypeOf(blob.type);
      const bytes = blob.size;
      const status = returnedMediaType === mediaType ? "encoded" : "other-type";
      const entry: ImageOptimizationAttempt & { bytes: number } = { ...attempt, status, bytes, returnedMediaType };
      attempts.push(entry);
      if (status !== "encoded") continue;
      written.push(bytes);
      if (bytes > targetBytes) continue;
      candidates.push({ ...entry, blob, qualityScore: quality ?? 1 });
      break;
    }
  }
  return candidates;
}

/** The lossless picture, unless a lossy one is nearly as good and clearly smaller */
function choose(candidates: ImageCandidate[], { equivalentQuality, savings }: Settings): ImageCandidate | undefined {
  const lossless = candidates.find(({ mediaType }) => mediaType === LOSSLESS);
  const [lossy] = candidates
    .filter((candidate) => candidate !== lossless)
    .sort((one, other) => other.qualityScore - one.qualityScore || one.bytes - other.bytes);
  if (!lossless || !lossy) return lossless ?? lossy;
  const isWorthIt =
    lossy.qualityScore >= equivalentQuality && lossy.bytes <= Math.floor(lossless.bytes * (1 - savings));
  return isWorthIt ? lossy : lossless;
}

function report(attempts: ImageOptimizationAttempt[], written: readonly number[], { targetBytes }: Settings): Report {
  const last = attempts.findLast(({ height, width }) => width && height);
  const qualities = attempts.flatMap(({ quality }) => quality ?? []);
  const diagnostics = {
    targetBytes,
    smallestBytes: written.length ? Math.min(...written) : null,
    finalWidth: last?.width ?? null,
    finalHeight: last?.height ?? null,
    attemptedFormats: [...new Set(attempts.flatMap(({ mediaType }) => mediaType || []))],
    minimumQualityReached: qualities.length ? Math.min(...qualities) : null,
    attemptCount: attempts.length,
  };
  return { attempts, diagnostics };
}
