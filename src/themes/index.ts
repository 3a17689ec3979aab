/** What others may use of `src/themes/`. */
export { themeHooks } from "./apply/index.ts";
export { applyFirstRunCuratedThemeIfNeeded, followThemes, startThemes, themeSettings } from "./feature.ts";
