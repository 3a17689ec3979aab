/** Choices that are stored on this device, and what kind of device it is */
export { clientPlatformSlug } from "./client-platform.ts";
export { keepDeviceChoice, pathInKeys, readDeviceChoice } from "./device-choices.ts";
export {
  applyMotionPreference,
  applyReducedMotionExtension,
  type Brightness,
  keepAccountBrightness,
  type MotionPreference,
  motionPreferenceForSlider,
  readAccountBrightness,
  readBrightness,
  readMotionPreference,
  showAwaitedBrightness,
  showBrightness,
  sliderForMotionPreference,
  writeBrightness,
  writeMotionPreference,
} from "./display-preferences.ts";
export { isChrome, isEdge, isFirefox, isForeignFrame, isOutsideDesktop, isSafari } from "./platform-flags.ts";
export { isMotionReduced, isMotionTurnedOff } from "./reduced-motion.ts";
export {
  awaitedBrightness,
  type BrightnessPlan,
  keepBrightnessPlan,
  readBrightnessPlan,
} from "./scheduled-brightness.ts";
