/** The pictures within a theme file: embeds them when writing, and checks those of imported files. */
import {
  type BitmapFormat,
  type BitmapSize,
  bitmapSize,
  MAX_BACKGROUND_PIXELS,
} from "../../../shared/protocol/index.ts";
import { bytesFromBase64, isBase64 } from "./base64.ts";
import { createThemeIssue, type IssueList } from "./issues.ts";
import {
  THEME_ALLOWED_IMAGE_MEDIA_TYPES,
  THEME_ASSET_DATA_KEYS,
  THEME_ASSET_FIELDS,
  THEME_ASSET_MAX_BYTES,
  THEME_ASSET_REMOTE_KEYS,
  THEME_ASSET_ROLES,
  THEME_ASSET_TOTAL_MAX_BYTES,
  THEME_BACKGROUND_IMAGE_KEY,
  THEME_PREVIEW_ASSET_MAX_BYTES,
  type ThemeAsset,
  type ThemeAssetRole,
  type ThemeAssets,
  type ThemeImageMediaType,
} from "./schema.ts";
import { isRemoteOrExecutableReference } from "./texts.ts";
import {
  base64DecodedByteCount,
  cloneThemeJson,
  isPlainObject,
  matchesImageSignature,
  type PlainObject,
} from "./values.ts";

const ROLES: readonly unknown[] = THEME_ASSET_ROLES;
const FIELDS: readonly string[] = THEME_ASSET_FIELDS;
const MEDIA_TYPES: readonly unknown[] = THEME_ALLOWED_IMAGE_MEDIA_TYPES;
const FORMATS: { readonly [Type in ThemeImageMediaType]: BitmapFormat } = {
  "image/jpeg": "jpg",
  "image/png": "png",
  "image/webp": "webp",
};

const maxBytesOf = (role: unknown) => (role === "background" ? THEME_ASSET_MAX_BYTES : THEME_PREVIEW_ASSET_MAX_BYTES);
const maxTextOf = (role: unknown) => 4 * Math.ceil(maxBytesOf(role) / 3) + 4;
const isCount = (value: unknown): value is number => Number.isInteger(value) && Number(value) > 0;

/** Most pictures contain their size within this many characters. In some, camera metadata comes first. */
const HEAD = 65_536;

/** The actual size of a picture according to its header; undefined if it can't be found */
function sizeOf(data: string, mediaType: ThemeImageMediaType): BitmapSize | undefined {
  const read = (text: string) => bitmapSize(bytesFromBase64(text), FORMATS[mediaType]);
  const size = read(data.slice(0, HEAD)) ?? (data.length > HEAD ? read(data) : undefined);
  return size && size.width * size.height > 0 ? size : undefined;
}

const tooManyPoints = (size: BitmapSize | undefined) => !size || size.width * size.height > MAX_BACKGROUND_PIXELS;
const POINTS_MESSAGE = "The image would take too much memory, or doesn't tell its size.";
const POINTS_EXPECTED = `at most ${MAX_BACKGROUND_PIXELS} pixels`;
const shown = (size: BitmapSize | undefined) => (size ? `${size.width} x ${size.height}` : "unreadable size");

const DATA_ADDRESS = /^data:image\/[^;]{1,40};base64,/i;

/** The record of the background picture, from the account's setting or from the picture itself */
export function readBackgroundImageMeta(value: unknown, warnings: IssueList): PlainObject | null {
  const warn = (code: string, message: string, received: unknown) => {
    const field = `theme.display.${THEME_BACKGROUND_IMAGE_KEY}`;
    warnings.push(createThemeIssue(code, field, message, "background image metadata", received, "warning"));
    return null;
  };
  const skip = () =>
    warn("THEME_EXPORT_BACKGROUND_SKIPPED", "The current background image could not be read for export.", value);
  if (value === undefined || value === null || value === "") return null;
  if (isPlainObject(value)) return cloneThemeJson(value);
  if (typeof value !== "string") return skip();
  const text = value.trim();
  if (!text) return null;
  if (DATA_ADDRESS.test(text)) return { dataUrl: text };
  try {
    const meta: unknown = JSON.parse(text);
    return isPlainObject(meta) ? meta : skip();
  } catch (error) {
    const reason = (error instanceof Error && error.message) || value;
    return warn("THEME_EXPORT_BACKGROUND_PARSE_FAILED", "The current background image is not valid JSON.", reason);
  }
}

function findAssetDataText(record: PlainObject): string {
  for (const key of THEME_ASSET_DATA_KEYS) {
    const text = record[key];
    const trimmed = typeof text === "string" ? text.trim() : "";
    if (trimmed && (DATA_ADDRESS.test(trimmed) || !/[^A-Za-z0-9+/=]/.test(trimmed))) return trimmed;
  }
  return "";
}

function normalizeAssetMediaType(value: unknown): string {
  const type = typeof value === "string" ? value.trim().toLowerCase() : "";
  return type === "image/jpg" ? "image/jpeg" : type;
}

/** The data and type of a data URL. Any other text counts as the data. */
function splitAssetDataText(text: string, mediaType: unknown): { data: string; mediaType: string } {
  const [start, type] = /^data:([^;,]+);base64,/i.exec(text.slice(0, 200)) ?? [];
  const data = text.slice(start?.length ?? 0);
  if (!start || /[^A-Za-z0-9+/=]/.test(data)) return { data: text, mediaType: normalizeAssetMediaType(mediaType) };
  return { data, mediaType: normalizeAssetMediaType(type) };
}

/**
 * Converts a picture to the format of theme files, from a record or from its data alone. Pictures that can't be
 * embedded are reported and left out. `path` is the position in the file.
 */
export function embedThemeAsset(
  source: unknown,
  role: ThemeAssetRole,
  warnings: IssueList,
  path: string,
): ThemeAsset | null {
  const warn = (code: string, field: string, message: string, expected: string, received: unknown) => {
    warnings.push(createThemeIssue(`THEME_EXPORT_ASSET_${code}`, field, message, expected, received, "warning"));
    return null;
  };
  if (source === undefined || source === null) return null;
  const record = typeof source === "string" ? { data: source } : source;
  if (!isPlainObject(record)) {
    return warn("INVALID", path, "The theme asset is not an image.", "image asset object or data URL", source);
  }
  const found = findAssetDataText(record);
  if (!found) {
    const expected = "embedded base64 image data with dimensions";
    return THEME_ASSET_DATA_KEYS.some((key) => isRemoteOrExecutableReference(record[key]))
      ? warn(
          "REMOTE",
          path,
          "The current asset points at a URL and cannot be embedded by the synchronous exporter.",
          expected,
          record,
        )
      : warn("MISSING", path, "The current asset does not include embedded image data.", expected, record);
  }
  const { data: given, mediaType } = splitAssetDataText(found, record["mediaType"]);
  if (!MEDIA_TYPES.includes(mediaType)) {
    const expected = THEME_ALLOWED_IMAGE_MEDIA_TYPES.join(", ");
    return warn("MEDIA_TYPE", `${path}.mediaType`, "The image type is not supported.", expected, mediaType);
  }
  const data = given.replace(/\s+/g, "");
  if (!isBase64(data)) {
    return warn("DATA_INVALID", `${path}.data`, "The theme asset data is not valid base64 text.", "base64 text", data);
  }
  const bytes = base64DecodedByteCount(data);
  if (bytes > maxBytesOf(role)) {
    const expected = `decoded bytes up to ${maxBytesOf(role)}`;
    return warn("TOO_LARGE", `${path}.data`, "The image is too large for theme files.", expected, bytes);
  }
  if (!matchesImageSignature(data, mediaType)) {
    const message = "The image data does not match its type.";
    return warn("SIGNATURE", `${path}.mediaType`, message, "matching image signature", mediaType);
  }
  const size = sizeOf(data, mediaType);
  if (!size) return warn("DIMENSIONS", path, "The image has no valid size.", "positive width and height", record);
  if (tooManyPoints(size)) return warn("TOO_MANY_PIXELS", path, POINTS_MESSAGE, POINTS_EXPECTED, shown(size));
  const declared = Number(record["bytes"]);
  if (declared > 0 && Number.isFinite(declared) && declared !== bytes) {
    const message = "The size of the image was corrected.";
    warn("SIZE_NORMALIZED", `${path}.bytes`, message, "decoded byte count", record["bytes"]);
  }
  const { width, height } = record;
  // Cameras may rotate pictures through metadata, which the header's size doesn't include.
  const sides = isCount(width) && isCount(height) ? { width, height } : { width: size.width, height: size.height };
  return { type: "image", role, mediaType, ...sides, bytes, encoding: "base64", data };
}

type Report = (code: string, field: string, message: string, expected: string, received: unknown) => void;

/** Reports errors in the data of a picture, and returns the picture's size in bytes. */
function checkData(asset: PlainObject, path: string, report: Report): number {
  const { bytes, data, mediaType, role } = asset;
  if (typeof data !== "string" || !isBase64(data)) {
    report("THEME_INVALID_ASSET_DATA", `${path}.data`, "The image data is not valid base64 text.", "base64 text", data);
    return 0;
  }
  const [maxBytes, maxText, decoded] = [maxBytesOf(role), maxTextOf(role), base64DecodedByteCount(data)];
  if (data.length > maxText) {
    const expected = `base64 text up to ${maxText}`;
    report("THEME_ASSET_TEXT_TOO_LONG", `${path}.data`, "The image data is too long.", expected, data.length);
  }
  if (decoded > maxBytes) {
    const message = "The decoded image asset is larger than the accepted size.";
    report("THEME_DECODED_ASSET_TOO_LARGE", `${path}.data`, message, `decoded bytes up to ${maxBytes}`, decoded);
  }
  if (Number.isFinite(bytes) && bytes !== decoded) {
    const message = "The declared size of the image is not its size.";
    report("THEME_ASSET_SIZE_MISMATCH", `${path}.bytes`, message, "decoded byte count", bytes);
  }
  if (!MEDIA_TYPES.includes(mediaType)) return decoded;
  if (!matchesImageSignature(data, String(mediaType))) {
    const message = "The image data does not match its type.";
    report("THEME_ASSET_SIGNATURE_MISMATCH", `${path}.mediaType`, message, "matching image signature", mediaType);
  } else if (decoded <= maxBytes) {
    const size = sizeOf(data, mediaType as ThemeImageMediaType);
    if (tooManyPoints(size)) {
      report("THEME_ASSET_TOO_MANY_PIXELS", `${path}.data`, POINTS_MESSAGE, POINTS_EXPECTED, shown(size));
    }
  }
  return decoded;
}

function checkImage(asset: PlainObject, path: string, report: Report): number {
  for (const key of THEME_ASSET_REMOTE_KEYS) {
    if (!Object.hasOwn(asset, key)) continue;
    const message = "Theme assets cannot reference remote files.";
    report("THEME_REMOTE_ASSET_REJECTED", `${path}.${key}`, message, "embedded image data", asset[key]);
  }
  const { bytes, encoding, mediaType, role } = asset;
  if (!ROLES.includes(role)) {
    const expected = THEME_ASSET_ROLES.join(", ");
    report("THEME_UNSUPPORTED_ASSET_ROLE", `${path}.role`, "The image asset role is not supported.", expected, role);
  }
  if (!MEDIA_TYPES.includes(mediaType)) {
    const expected = THEME_ALLOWED_IMAGE_MEDIA_TYPES.join(", ");
    const message = "The image type is not supported.";
    report("THEME_UNSUPPORTED_ASSET_MEDIA_TYPE", `${path}.mediaType`, message, expected, mediaType);
  }
  for (const key of ["width", "height", "bytes"]) {
    if (isCount(asset[key])) continue;
    const message = "The number must be whole and positive.";
    report("THEME_INVALID_ASSET_NUMBER", `${path}.${key}`, message, "positive integer", asset[key]);
  }
  if (Number.isFinite(bytes) && Number(bytes) > maxBytesOf(role)) {
    const message = "The image is larger than the accepted size.";
    report("THEME_ASSET_TOO_LARGE", `${path}.bytes`, message, `bytes up to ${maxBytesOf(role)}`, bytes);
  }
  if (encoding !== "base64") {
    const message = "The image encoding is not supported.";
    report("THEME_UNSUPPORTED_ASSET_ENCODING", `${path}.encoding`, message, "base64", encoding);
  }
  return Object.hasOwn(asset, "data") ? checkData(asset, path, report) : 0;
}

/** Checks the pictures of an imported file, and returns copies of the valid ones. */
export function validateThemeAssets(assets: PlainObject, errors: IssueList, warnings: IssueList): ThemeAssets {
  const accepted: [string, ThemeAsset][] = [];
  let total = 0;
  for (const key of Object.keys(assets)) {
    const asset = assets[key];
    const path = `theme.assets.${key}`;
    let isValid = true;
    const report: Report = (...finding) => {
      isValid = false;
      errors.push(createThemeIssue(...finding));
    };
    if (!isPlainObject(asset)) {
      report("THEME_INVALID_ASSET", path, "Theme assets must be objects.", "object", asset);
      continue;
    }
    for (const field of Object.keys(asset)) {
      if (FIELDS.includes(field)) continue;
      const message = "Unknown asset fields are not supported.";
      report("THEME_UNKNOWN_ASSET_FIELD", `${path}.${field}`, message, FIELDS.join(", "), asset[field]);
    }
    if (asset["type"] !== "image") {
      const message = "Only image theme assets are supported.";
      report("THEME_UNSUPPORTED_ASSET_TYPE", `${path}.type`, message, "image", asset["type"]);
      continue;
    }
    total += checkImage(asset, path, report);
    if (total > THEME_ASSET_TOTAL_MAX_BYTES) {
      const message = "The images of the theme are larger than the accepted size.";
      const expected = `decoded bytes up to ${THEME_ASSET_TOTAL_MAX_BYTES}`;
      report("THEME_TOTAL_ASSETS_TOO_LARGE", "theme.assets", message, expected, total);
    }
    if (!isValid) continue;
    // All of its properties are primitive, so this is a complete copy.
    accepted.push([key, { ...asset } as unknown as ThemeAsset]);
    const message = "The embedded image was accepted.";
    warnings.push(createThemeIssue("THEME_ASSET_ACCEPTED", path, message, "", asset["type"], "info"));
  }
  return Object.fromEntries(accepted);
}

/** A copy with only the known properties of a picture; null if the value isn't an object */
export function describeThemeAsset(asset: unknown): ThemeAsset | null {
  if (!isPlainObject(asset)) return null;
  const members = THEME_ASSET_FIELDS.filter((key) => asset[key] !== undefined).map((key) => [key, asset[key]]);
  return Object.fromEntries(members) as ThemeAsset;
}
