/** What others may use of the colour rules, which run without a page. */
export {
  clampNumber,
  DEFAULT_COLOR_SWATCHES,
  DEFAULT_PICKER_COLOR,
  DEFAULT_TEXT_COLOR,
  type Hsv,
  hexToRgb,
  hsvToRgb,
  normalizePickerColor,
  type Rgb,
  rgbToHex,
  rgbToHsv,
} from "./colors.ts";
