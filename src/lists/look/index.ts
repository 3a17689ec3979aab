/** How the manager page looks by the choice of its account, and what public collections share of that. */
export { bindAvatarUpload } from "./avatar.ts";
export type { BackgroundDone, BackgroundImage } from "./background-image-loader.ts";
export { clearBackgroundImage, setBackgroundImage, storedBackgroundImage } from "./background-picture.ts";
export {
  applyAccountDisplaySettings,
  applyBackgroundBlur,
  applyStackColorSettings,
  installLook,
  setListBrightness,
  setPictureBrightness,
  setStackFilters,
  showPageTitle,
} from "./display-settings.ts";
export { clearFilterRules, setFilterRule } from "./filter-rules.ts";
export {
  clampStackPercent,
  normalizeStackHexColor,
  showListColors,
  stackHexToRgb,
  stackTintColor,
} from "./list-colors.ts";
