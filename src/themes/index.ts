/**
 * Themes, which change the look of page, window and account together
 *
 * - `file/`: theme files
 * - `apply/`: applying a theme
 * - `library/`: the themes that come with the application and those of the account, and the theme picker. `node
 *   scripts/run.mjs themes` generates ours again, with their pictures.
 * - `schedule/`: changing the theme at certain times of day
 * - `settings-page/`: choosing, saving and exporting themes, and returning to the previous look
 * - `editor/`: hides the settings while a look is being chosen. Switched off; `npx vite tests/pages/appearance-preview`
 *   shows it.
 */
export { applyFirstRunCuratedThemeIfNeeded, followThemes, startThemes, themeSettings } from "./feature.ts";
