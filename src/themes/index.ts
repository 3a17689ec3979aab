/**
 * Looks that change page, window and account together. `file/`: what a theme file holds, how it is written and checked, and which settings
 * it changes; `apply/`: the change itself; `library/`: the themes that there are, ours and an account's own, and the picker (`node
 * scripts/run.mjs themes` makes ours anew, their pictures included); `schedule/`: changes the look with the time of day; `settings-page/`:
 * where people choose, keep and pass on a look, and go back; `editor/`: lets people see through the settings while they choose (switched
 * off: `npx vite tests/pages/appearance-preview` shows it).
 */
export { themeHooks } from "./apply/index.ts";
export { applyFirstRunCuratedThemeIfNeeded, followThemes, startThemes, themeSettings } from "./feature.ts";
