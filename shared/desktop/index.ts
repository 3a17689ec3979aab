/** What the pages and the desktop application have in common: messages, settings and shortcuts */
export { acceleratorLabel, isMacPage, platformAccelerator, validateAccelerator } from "./accelerators.ts";
export { desktopAppearanceSnapshot } from "./appearance.ts";
export type {
  DesktopCoreBridge,
  DesktopMediaBridge,
  DovenixDesktop,
  EmptyPlayerBridge,
  ProtectedStoreBridge,
  Unsubscribe,
} from "./bridge.ts";
export {
  channelOf,
  type MessageName,
  type News,
  REQUESTS,
  type RequestName,
  type SubscriptionName,
} from "./channels.ts";
export { imageMimeTypes } from "./image-mime-types.ts";
export { isOn, wholeNumber } from "./loose-values.ts";
export { acceleratorFromEvent, acceleratorKeys, isModifierKey, keyLabel } from "./pressed-accelerator.ts";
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
  type ManagerMediaFolder,
  type ManagerMediaSearch,
  type MediaCommand,
  type MediaOwnershipState,
  type MediaPlacement,
  type MediaPlaybackRecord,
  type MediaSource,
  type MediaTransitionMessage,
  OVERLAY_SIZES,
  type SettingsAnswer,
  type ShownReminder,
  type ThemeAuthoringScreenshot,
  type UpdateCheckResult,
  VIBRANCY_MATERIALS,
  type WindowChromeState,
} from "./records.ts";
export { DEFAULT_SETTINGS, languageRecordOf, normalizeSettings, type SettingsInput } from "./settings-rules.ts";
export {
  SHARED_WIDGET,
  SHARED_WIDGETS_ARGUMENT,
  type SharedWidgetBridge,
  type SharedWidgetCommand,
  type SharedWidgetIdentity,
  type SharedWidgetInput,
  type SharedWidgetStatus,
  WIDGET_CAPABILITIES,
  WIDGET_FAILURES,
  WIDGET_SYSTEM_ACTIONS,
  type WidgetCapability,
  type WidgetScroll,
} from "./shared-widgets.ts";
export {
  APPEARANCE_ARGUMENT,
  EMPTY_PLAYER,
  LANGUAGE_ARGUMENT,
  readStartArgument,
  readStartRecord,
  startArguments,
  WINDOW_ARGUMENT,
} from "./start-arguments.ts";
