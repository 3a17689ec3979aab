/**
 * Colors as the settings store them ("#rrggbb"), and as hue, saturation and value for the areas of the color picker
 */

/** Each from 0 to 255. */
export interface Rgb {
  r: number;
  g: number;
  b: number;
}

/** The hue in degrees; saturation and value from 0 to 1. */
export interface Hsv {
  h: number;
  s: number;
  v: number;
}

/** The initial color of a picker: the default color of lists */
export const DEFAULT_PICKER_COLOR = "#272727";

/** The default color for text on lists and on the page */
export const DEFAULT_TEXT_COLOR = "#f4efe6";

export const DEFAULT_COLOR_SWATCHES: readonly string[] = [
  ...[DEFAULT_PICKER_COLOR, "#ffffff", "#f2e8d5", "#b93a2d", "#d98a2b"],
  ...["#2563eb", "#2f8f6b", "#4a6a8a", "#7a5bb5", "#c05a86"],
];

/** Parses a number and limits it to the range; returns the fallback if it isn't a number. */
export function clampNumber(value: unknown, min: number, max: number, fallback = min): number {
  const number = Number(value);
  return Number.isFinite(number) ? Math.min(Math.max(number, min), max) : fallback;
}

/** A color as "#rrggbb" in lower case, or the fallback if the value isn't one */
export function normalizePickerColor(value: unknown, fallback = DEFAULT_PICKER_COLOR): string {
  const text = String(value ?? "").trim();
  return /^#[0-9a-f]{6}$/i.test(text) ? text.toLowerCase() : fallback;
}

export function hexToRgb(color: unknown): Rgb {
  const number = Number.parseInt(normalizePickerColor(color).slice(1), 16);
  return { r: number >> 16, g: (number >> 8) & 255, b: number & 255 };
}

export function rgbToHex({ r, g, b }: Rgb): string {
  const digits = (channel: number) =>
    Math.round(clampNumber(channel, 0, 255))
      .toString(16)
      .padStart(2, "0");
  return `#${digits(r)}${digits(g)}${digits(b)}`;
}

export function rgbToHsv(rgb: Rgb): Hsv {
  const [r, g, b] = [rgb.r / 255, rgb.g / 255, rgb.b / 255];
  const max = Math.max(r, g, b);
  const delta = max - Math.min(r, g, b);
  let sector = 0;
  if (delta === 0) sector = 0;
  else if (max === r) sector = ((g - b) / delta + 6) % 6;
  else if (max === g) sector = (b - r) / delta + 2;
  else sector = (r - g) / delta + 4;
  return { h: sector * 60, s: max === 0 ? 0 : delta / max, v: max };
}

/** Hues outside 0 to 360 wrap around. Channels aren't rounded. */
export function hsvToRgb({ h, s, v }: Hsv): Rgb {
  const sector = (((h % 360) + 360) % 360) / 60;
  const value = clampNumber(v, 0, 1);
  const chroma = value * clampNumber(s, 0, 1);
  // The distance between a channel and the hue on the color circle determines how much of the chroma the channel
  // loses.
  const channel = (offset: number) => {
    const place = (offset + sector) % 6;
    return (value - chroma * clampNumber(Math.min(place, 4 - place), 0, 1)) * 255;
  };
  return { r: channel(5), g: channel(3), b: channel(1) };
}
