/** The look of the manager page according to the account's settings, and what public collections share of that */
export { bindAvatarUpload } from "./avatar.ts";
export type { BackgroundDone, BackgroundImage } from "./background-image-loader.ts";
export { clearBackgroundImage, setBackgroundImage, storedBackgroundImage } from "./background-picture.ts";
export {
  applyAccountDisplaySettings,
  applyBackgroundBlur,
  applyStackColorSettings,
  BRIGHTNESS_PLACES,
  installLook,
  percentToSlider,
  setListBrightness,
  setPictureBrightness,
  setStackFilters,
  showPageTitle,
  sliderToPercent,
} from "./display-settings.ts";
export { clearFilterRules, setFilterRule } from "./filter-rules.ts";
export {
  clampStackPercent,
  DEFAULT_TEXT_COLOR,
  normalizeStackHexColor,
  showListColors,
  stackHexToRgb,
  stackTintColor,
} from "./list-colors.ts";
