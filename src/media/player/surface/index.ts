/**
 * The player on the page: its panel, the stage, keys, brightness, and data of the playing bookmark. The media session
 * owns one of each and makes the decisions; these only position, measure and animate.
 */
export { frameIconAllowed, offerFrameIcon } from "./frame-icon.ts";
export { canCaptureFrame } from "./frame-picture.ts";
export { handleMediaSurfaceKey, seekStepFor, setActiveMediaSurface } from "./media-key-guard.ts";
export { MediaPanel } from "./media-panel.ts";
export { MediaStage, settleStage } from "./media-stage.ts";
export { canTagMediaItem, hasMediaTag, toggleMediaTag } from "./media-tag.ts";
export { mediaSlideController, WIDGET_HIDDEN } from "./slide-controller.ts";
export { attributionFor, rememberAttribution, trackDescriptor } from "./track-attribution.ts";
export {
  applyVideoBrightness,
  type BrightnessSurface,
  clampVideoBrightness,
  readVideoBrightness,
  removeVideoBrightnessFilter,
  saveVideoBrightness,
  VIDEO_BRIGHTNESS_RANGE,
  videoBrightnessSurface,
} from "./video-brightness.ts";
