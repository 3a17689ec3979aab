/** What others may use of `src/themes/`. */
export { applyFirstRunCuratedThemeIfNeeded } from "./apply/index.ts";
export { followThemes, startThemes, themeSettings } from "./feature.ts";
