/** Converts pictures to icons for bookmarks, folders and imported items, in a format the server accepts. */
import { MAX_ICON_BYTES, MAX_IMAGE_SOURCE_BYTES } from "./limits.ts";
import { type ImageOptimizationHooks, type ImageOptimizationOptions, optimizeImage } from "./optimize-image.ts";

const SIZE = 128;
/** Down to one pixel. */
const SCALES = [...Array.from({ length: 22 }, (_, power) => 0.8 ** power), 1 / SIZE];

const ICON_SETTINGS: ImageOptimizationOptions = {
  targetBytes: MAX_ICON_BYTES,
  maxWidth: SIZE,
  maxHeight: SIZE,
  scaleAttempts: SCALES,
  maxQuality: 0.92,
  minQuality: 0.78,
  qualityDecrement: 0.07,
  preserveTransparency: true,
};

const IMAGE_DATA = /^data:image\/(?:png|x-icon|jpeg|gif|svg\+xml|webp);base64,([A-Za-z0-9+/]+)(={0,2})$/;
const MICROSOFT_ICON = /^data:image\/vnd\.microsoft\.icon;base64,/i;

/** Returns a data URL if it contains a picture of at most `limit` bytes, otherwise "". */
export function checkImageDataUrl(value: unknown, limit: number = MAX_ICON_BYTES): string {
  // Checks the length first, because matching megabytes against the pattern takes time.
  if (typeof value !== "string" || value.length > 4 * Math.ceil(limit / 3) + 40) return "";
  const [, digits, padding = ""] = IMAGE_DATA.exec(value) ?? [];
  if (!digits) return "";
  const length = digits.length + padding.length;
  if (length % 4 === 1 || (padding && length % 4)) return "";
  return Math.floor((length * 3) / 4) - padding.length <= limit ? value : "";
}

/** Creates an icon for upload from a data URL; "" if that isn't a usable picture. */
export async function optimizeUploadIcon(value: unknown, hooks: ImageOptimizationHooks = {}): Promise<string> {
  const named = typeof value === "string" ? value.replace(MICROSOFT_ICON, "data:image/x-icon;base64,") : value;
  const source = checkImageDataUrl(named, MAX_IMAGE_SOURCE_BYTES);
  if (!source) return "";
  const result = await optimizeImage(source, ICON_SETTINGS, hooks);
  return result.ok ? checkImageDataUrl(result.data) : "";
}

/** Creates an icon for upload from a file; null if that isn't a usable picture. */
export async function optimizeUploadIconBlob(file: unknown, hooks: ImageOptimizationHooks = {}): Promise<Blob | null> {
  if (!(file instanceof Blob) || !file.size) return null;
  const result = await optimizeImage(file, ICON_SETTINGS, hooks);
  return result.ok && result.bytes <= MAX_ICON_BYTES ? result.blob : null;
}
