/**
 * The record by which a setting refers to the background picture. Everything that comes from a file is cleaned here,
 * key by key.
 */

/** The properties that are kept, in this order, with their maximum length */
export const THEME_BACKGROUND_META_LIMITS = {
  id: 120,
  color: 24,
  alt: 240,
  full: 2048,
  regular: 2048,
  thumb: 2048,
  link: 2048,
  name: 160,
  type: 40,
  path: 2048,
} as const;

type TextKey = keyof typeof THEME_BACKGROUND_META_LIMITS;

export type BackgroundImageMeta = { [Key in TextKey]?: string } & { width?: number; height?: number };

const ADDRESSES: readonly string[] = ["full", "regular", "thumb", "link"] satisfies TextKey[];
const ADDRESS = /^(?:https?:\/\/|\/)/i;
/** At least one of these is needed to show a picture. */
const PICTURES = ["full", "regular", "thumb", "path"] as const satisfies TextKey[];
const SIDES = ["width", "height"] as const;

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for.
const UNSAFE = /[\0-\x1f\x7f<>`]/;

/**
 * Returns a cleaned copy of the record, null if it names no picture. For photos, the name is that of the photographer.
 */
export function sanitizeBackgroundImageMeta(value: unknown): BackgroundImageMeta | null {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return null;
  const given = value as Readonly<Record<string, unknown>>;
  const meta: BackgroundImageMeta = {};
  for (const [key, longest] of Object.entries(THEME_BACKGROUND_META_LIMITS) as [TextKey, number][]) {
    const text = given[key] ?? (key === "name" ? given["photographer"] : undefined);
    if (typeof text !== "string") continue;
    const trimmed = text.trim();
    const fits = trimmed && trimmed.length <= longest && !UNSAFE.test(trimmed);
    if (fits && (!ADDRESSES.includes(key) || ADDRESS.test(trimmed))) meta[key] = trimmed;
  }
  for (const key of SIDES) {
    const side = given[key];
    const points = typeof side === "string" || typeof side === "number" ? Number.parseInt(String(side), 10) : 0;
    if (points > 0 && Number.isFinite(points)) meta[key] = points;
  }
  return PICTURES.some((key) => meta[key]) ? meta : null;
}

/** Cleans a record or its JSON text. Returns compact JSON, or undefined if it refers to no picture. */
export function normalizeBackgroundImageValue(value: unknown): string | undefined {
  let given = value;
  if (typeof value === "string") {
    try {
      given = JSON.parse(value);
    } catch {
      return undefined;
    }
  }
  const meta = sanitizeBackgroundImageMeta(given);
  return meta ? JSON.stringify(meta) : undefined;
}

/** The same, as the settings store it. For photos, it includes the author. */
export function backgroundImageSetting(value: unknown): string | undefined {
  const text = normalizeBackgroundImageValue(value);
  if (!text) return undefined;
  const meta = JSON.parse(text) as BackgroundImageMeta;
  return meta.link && meta.name ? JSON.stringify({ ...meta, photographer: meta.name }) : text;
}
