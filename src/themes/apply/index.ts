/** Changing the look of the page: choosing a theme, and going back */
export { changeLook, lookFromSnapshot } from "./change-look.ts";
export { followCustomizing } from "./customized.ts";
export { currentSelection, hasExternalPicture, LOOK_KEYS } from "./display-look.ts";
export { applyFirstRunCuratedThemeIfNeeded, needsFirstTheme } from "./first-theme.ts";
export type { LookResult, LookSnapshot, LookStep, NewLook, ThemeSelection } from "./look.ts";
export { reconcileMissingPrivateCuratedTheme } from "./missing-theme.ts";
export { resetPublicThemeDisplay } from "./public-reset.ts";
export { themeHooks } from "./shipped-themes.ts";
export { showStep } from "./show-step.ts";
export { fetchThemeLook, readThemeLook } from "./theme-look.ts";
export { getPrivateThemeDesktopSettings } from "./window-look.ts";
