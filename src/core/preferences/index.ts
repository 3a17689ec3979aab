/** What others may use of `src/core/preferences/`. */
export { clientPlatformSlug } from "./client-platform.ts";
export { keepDeviceChoice, pathInKeys, readDeviceChoice } from "./device-choices.ts";
export {
  applyMotionPreference,
  type Brightness,
  keepAccountBrightness,
  type MotionPreference,
  readAccountBrightness,
  readBrightness,
  readMotionPreference,
  showBrightness,
} from "./display-preferences.ts";
export { isChrome, isEdge, isFirefox, isOutsideDesktop, isSafari } from "./platform-flags.ts";
export { isMotionReduced, isMotionTurnedOff } from "./reduced-motion.ts";
