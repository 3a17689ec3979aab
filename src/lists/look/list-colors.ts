/**
 * The colors of lists and texts that the user has chosen. They are set as custom properties, from which the base
 * styles derive softer colors and readable text.
 */
import { DEFAULT_TEXT_COLOR, hexToRgb, normalizePickerColor, type Rgb } from "../../core/ui/colors/index.ts";

/** Lists and color pickers read colors by the same rules, and have the same default. */
export { DEFAULT_TEXT_COLOR, hexToRgb as stackHexToRgb, normalizePickerColor as normalizeStackHexColor };

/** How much more opaque the stronger surface of the lists is */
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

/** Returns a whole number from 0 to 100, 100 for an invalid value. */
export function clampStackPercent(value: unknown): number {
  const percent = Number.parseInt(String(value), 10);
  return Number.isNaN(percent) ? 100 : Math.min(Math.max(percent, 0), 100);
}

/** Returns the tint of fields on a list: lighter than a dark color, darker than a light one. */
export function stackTintColor({ r, g, b }: Rgb): string {
  const isDark = (0.2126 * r + 0.7152 * g + 0.0722 * b) / 255 < 0.5;
  const target = isDark ? 255 : 0;
  const share = (isDark ? 12 / 216 : 14 / 244) / 0.2;
  const tinted = [r, g, b].map((part) => Number((part + (target - part) * share).toFixed(6)));
  return `rgba(${tinted.join()},0.2)`;
}

type Colors = Record<(typeof PROPERTIES)[number], string>;

function colorsOf(display: Readonly<Record<string, unknown>>, opacity: number): Colors {
  const rgb = hexToRgb(display["stackBackgroundColor"]);
  const surface = (alpha: number) => `rgba(${rgb.r}, ${rgb.g}, ${rgb.b}, ${Number(Math.min(alpha, 1).toFixed(2))})`;
  return {
    "--stack-surface": surface(opacity / 100),
    "--stack-surface-strong": surface(opacity / 100 + STRONGER),
    "--link-details-custom-field-surface": stackTintColor(rgb),
    "--stack-text-color": normalizePickerColor(display["stackTextColor"], DEFAULT_TEXT_COLOR),
    "--background-text-color": normalizePickerColor(display["backgroundTextColor"], DEFAULT_TEXT_COLOR),
  };
}

function write({ style }: HTMLElement, colors?: Colors): void {
  for (const name of PROPERTIES) {
    if (colors) style.setProperty(name, colors[name]);
    else style.removeProperty(name);
  }
}

/** Shows the colors from the display settings of an account or collection. `opacity` of the lists is a percentage. */
export function showListColors(display: Readonly<Record<string, unknown>>, opacity: number): void {
  write(document.body, colorsOf(display, opacity));
  endPreview();
  for (const [key, className] of Object.entries(CLASSES)) {
    document.body.classList.toggle(className, Number(display[key]) === 1);
  }
}

/** How many lists get their text color in one frame. This takes time, because it affects all of their elements. */
const LISTS_PER_FRAME = 2;

/** Elements that show a preview, and elements that are waiting for it */
const painted = new Set<HTMLElement>();
const waiting = new Set<HTMLElement>();
let frame = 0;

/**
 * Previews a color in the lists without blocking the page: their backgrounds immediately, their texts step by step.
 * `showListColors` ends the preview.
 */
export function previewListColors(display: Readonly<Record<string, unknown>>, opacity: number): void {
  const colors = colorsOf(display, opacity);
  const hasOwnGround = document.body.classList.contains(CLASSES.stackBackgroundEnabled);
  for (const element of document.querySelectorAll<HTMLElement>("#header, .menuList")) {
    if (hasOwnGround && element.id !== "header") element.style.backgroundColor = colors["--stack-surface"];
    painted.add(element);
    waiting.add(element);
  }
  const paintNext = () => {
    for (const element of [...waiting].slice(0, LISTS_PER_FRAME)) {
      write(element, colors);
      waiting.delete(element);
    }
    frame = waiting.size ? requestAnimationFrame(paintNext) : 0;
  };
  cancelAnimationFrame(frame);
  frame = requestAnimationFrame(paintNext);
}

function endPreview(): void {
  cancelAnimationFrame(frame);
  for (const element of painted) {
    write(element);
    element.style.backgroundColor = "";
  }
  painted.clear();
  waiting.clear();
}

export function releaseListColors(): void {
  write(document.body);
  endPreview();
  document.body.classList.remove(...Object.values(CLASSES));
}
