/** Choices that are stored on this device, and what kind of device it is */
export { clientPlatformSlug } from "./client-platform.ts";
export { readDeviceChoice, storageKeyPath, storeDeviceChoice } from "./device-choices.ts";
export {
  applyMotionPreference,
  applyReducedMotionExtension,
  type Brightness,
  type MotionPreference,
  motionPreferenceForSlider,
  readAccountBrightness,
  readBrightness,
  readMotionPreference,
  showBrightness,
  showPendingBrightness,
  sliderForMotionPreference,
  storeAccountBrightness,
  writeBrightness,
  writeMotionPreference,
} from "./display-preferences.ts";
export { isChrome, isEdge, isFirefox, isForeignFrame, isOutsideDesktop, isSafari } from "./platform-flags.ts";
export { isMotionReduced, isMotionTurnedOff } from "./reduced-motion.ts";
export { pendingBrightness, readBrightnessPlan, storeBrightnessPlan } from "./scheduled-brightness.ts";
