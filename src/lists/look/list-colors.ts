/**
 * The colours that people give to lists and texts. They arrive as custom properties; everything softer, and the ink on a
 * picked list colour, is mixed from them by the base styles.
 */

import { hexToRgb, normalizePickerColor, type Rgb } from "../../core/ui/colors/index.ts";

/** One rule for a colour that is shown and one that is picked: where none is, lists have the picker's own. */
export { hexToRgb as stackHexToRgb, normalizePickerColor as normalizeStackHexColor };

/** Of texts on lists and on the page, until somebody chooses. */
export const DEFAULT_TEXT_COLOR = "#f4efe6";

/** How much more opaque the lists' stronger surface is. */
const STRONGER = 0.16;

const CLASSES = {
  stackBackgroundEnabled: "stack-background-custom",
  stackTextEnabled: "stack-text-custom",
  backgroundTextEnabled: "background-text-custom",
};

const PROPERTIES = [
  "--stack-surface",
  "--stack-surface-strong",
  "--link-details-custom-field-surface",
  "--stack-text-color",
  "--background-text-color",
] as const;

/** A whole number from 0 to 100; 100 for what is none. */
export function clampStackPercent(value: unknown): number {
  const percent = Number.parseInt(String(value), 10);
  return Number.isNaN(percent) ? 100 : Math.min(Math.max(percent, 0), 100);
}

/** The tint of fields on a list: lighter than a dark colour, darker than a light one. */
export function stackTintColor({ r, g, b }: Rgb): string {
  const isDark = (0.2126 * r + 0.7152 * g + 0.0722 * b) / 255 < 0.5;
  const target = isDark ? 255 : 0;
  const share = (isDark ? 12 / 216 : 14 / 244) / 0.2;
  const tinted = [r, g, b].map((part) => Number((part + (target - part) * share).toFixed(6)));
  return `rgba(${tinted.join()},0.2)`;
}

/** Shows the colours of an account's or collection's display settings. `opacity` of the lists is a percentage. */
export function showListColors(display: Readonly<Record<string, unknown>>, opacity: number): void {
  const rgb = hexToRgb(display["stackBackgroundColor"]);
  const surface = (alpha: number) => `rgba(${rgb.r}, ${rgb.g}, ${rgb.b}, ${Number(Math.min(alpha, 1).toFixed(2))})`;
  const values: Record<(typeof PROPERTIES)[number], string> = {
    "--stack-surface": surface(opacity / 100),
    "--stack-surface-strong": surface(opacity / 100 + STRONGER),
    "--link-details-custom-field-surface": stackTintColor(rgb),
    "--stack-text-color": normalizePickerColor(display["stackTextColor"], DEFAULT_TEXT_COLOR),
    "--background-text-color": normalizePickerColor(display["backgroundTextColor"], DEFAULT_TEXT_COLOR),
  };
  for (const name of PROPERTIES) document.documentElement.style.setProperty(name, values[name]);
  for (const [key, className] of Object.entries(CLASSES)) {
    document.body.classList.toggle(className, Number(display[key]) === 1);
  }
}

export function releaseListColors(): void {
  for (const name of PROPERTIES) document.documentElement.style.removeProperty(name);
  document.body.classList.remove(...Object.values(CLASSES));
}
