/** Color calculations, which don't need a page */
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
