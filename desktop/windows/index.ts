/** All windows except the overlay: creating them, their appearance, closing them. */
export { announceWindow, floatWindow, framelessWindow, onWindowCreated, pagePreferences } from "./app-window.ts";
export { installApplicationMenu } from "./application-menu.ts";
export {
  createManagerWindow,
  loadManagerPage,
  MANAGER_WINDOW_MIN_HEIGHT,
  MANAGER_WINDOW_MIN_WIDTH,
  openManagerPage,
} from "./manager-window.ts";
export { createOnboardingWindow } from "./onboarding-window.ts";
export { quit } from "./quit.ts";
export { separatePlayer } from "./separate-player.ts";
export { applyDesktopAppearance, followMediaMode } from "./window-appearance.ts";
export {
  isWindowedFocusSuppressed,
  showWindowedMainWindow,
  suppressWindowedFocusDuringOverlayHide,
  syncDockVisibility,
} from "./windowed-manager.ts";
