/**
 * The player on the page: its panel, the stage, keys, brightness, and data of the playing bookmark. The media session
 * owns one of each and makes the decisions; these only position, measure and animate.
 */
export { type FrameIconOffer, frameIconAllowed, offerFrameIcon } from "./frame-icon.ts";
export { canCaptureFrame } from "./frame-picture.ts";
export { handleMediaSurfaceKey, type MediaKeySurface, seekStepFor, setActiveMediaSurface } from "./media-key-guard.ts";
export { MediaPanel, type MediaPanelOptions, type PinOptions } from "./media-panel.ts";
export { MediaStage, type MediaStageOptions, settleStage } from "./media-stage.ts";
export { canTagMediaItem, hasMediaTag, toggleMediaTag } from "./media-tag.ts";
export { type MediaSlideController, mediaSlideController, WIDGET_HIDDEN } from "./slide-controller.ts";
export { STAGE_LAYOUT } from "./stage-layout.ts";
export { attributionFor, rememberAttribution, type TrackDescriptor, trackDescriptor } from "./track-attribution.ts";
export {
  applyVideoBrightness,
  type BrightnessSurface,
  clampVideoBrightness,
  readVideoBrightness,
  removeVideoBrightnessFilter,
  saveVideoBrightness,
  VIDEO_BRIGHTNESS_RANGE,
  type VideoPlace,
  videoBrightnessSurface,
} from "./video-brightness.ts";
