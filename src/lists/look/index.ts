/** The look of the manager page according to the account's settings, and what public collections share of that */
export { bindAvatarUpload } from "./avatar.ts";
export { clearBackgroundImage, setBackgroundImage, storedBackgroundImage } from "./background-picture.ts";
export {
  applyAccountDisplaySettings,
  applyBackgroundBlur,
  BRIGHTNESS_PLACES,
  installLook,
  percentToSlider,
  setListBrightness,
  setPictureBrightness,
  showBlendMode,
  showPageTitle,
  sliderToPercent,
} from "./display-settings.ts";
export { clampStackPercent, DEFAULT_TEXT_COLOR, normalizeStackHexColor, showListColors } from "./list-colors.ts";
