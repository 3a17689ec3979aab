/** What others may use of `src/themes/`. */
export { applyFirstRunCuratedThemeIfNeeded, themeHooks } from "./apply/index.ts";
export { followThemes, startThemes, themeSettings } from "./feature.ts";
