/** What others may use of `shared/desktop/`. */
export { acceleratorLabel, platformAccelerator, validateAccelerator } from "./accelerators.ts";
export type {
  DesktopCoreBridge,
  DesktopMediaBridge,
  DovenixDesktop,
  ProtectedStoreBridge,
  Unsubscribe,
} from "./bridge.ts";
export { imageMimeTypes } from "./image-mime-types.ts";
export { isOn, wholeNumber } from "./loose-values.ts";
export {
  APPEARANCE_MODES,
  type AutoUpdateAnswer,
  type BrowserChoice,
  type DesktopBuildInfo,
  type DesktopOverlaySize,
  type DesktopSettings,
  type DesktopUpdateState,
  type DesktopWindowAppearance,
  type DesktopWindowKind,
  type HotkeyStatus,
  type MediaOwnershipState,
  type MediaPlaybackRecord,
  type MediaSource,
  OVERLAY_SIZES,
  type SettingsAnswer,
  type ThemeAuthoringScreenshot,
  type UpdateCheckResult,
  VIBRANCY_MATERIALS,
  type WindowChromeState,
} from "./records.ts";
