/** Changing the look of the page: choosing a theme, and going back */
export { changeLook, lookFromSnapshot, takeLookSnapshot } from "./change-look.ts";
export { getPrivateThemeSessionKey, isPrivateThemeSessionCurrent } from "./context.ts";
export { followCustomizing, markPrivateThemeCustomized } from "./customized.ts";
export { currentSelection, hasExternalPicture, LOOK_KEYS } from "./display-look.ts";
export { applyFirstRunCuratedThemeIfNeeded, needsFirstTheme } from "./first-theme.ts";
export type {
  LookChange,
  LookResult,
  LookSnapshot,
  LookStep,
  NewLook,
  ThemeOperationResult,
  ThemeRecoveryResult,
  ThemeSelection,
} from "./look.ts";
export { reconcileMissingPrivateCuratedTheme } from "./missing-theme.ts";
export { resetPublicThemeDisplay } from "./public-reset.ts";
export { type ThemeLibrary, themeHooks } from "./shipped-themes.ts";
export { showStep } from "./show-step.ts";
export { fetchThemeLook, readThemeLook } from "./theme-look.ts";
export { getPrivateThemeDesktopSettings } from "./window-look.ts";
