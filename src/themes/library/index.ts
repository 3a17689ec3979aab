/**
 * The lists of themes, and choosing one
 *
 * - `catalog.ts`: the themes that come with the application
 * - `user-themes.ts`: the themes that the account has saved
 * - `library.ts`: all themes that the settings page shows
 * - `picker.ts`: choosing a theme, with the progress of applying it
 */
export {
  findCuratedTheme,
  getCuratedThemeFileUrl,
  getCuratedThemePreviewUrl,
  getFirstRunCuratedTheme,
  loadCuratedThemeManifest,
  normalizeCuratedThemeManifest,
} from "./catalog.ts";
export { CURRENT_LOOK, type ThemeEntrySource, type ThemeLibraryEntry, type ThemeTarget, themeIdOf } from "./entry.ts";
export {
  checkSavedThemeLimit,
  createImportedThemeEntry,
  createThemeLibraryState,
  IMPORTED_THEME_ID,
  type LibrarySelection,
  loadThemeLibraryState,
  normalizeSavedThemeEntry,
  renameSavedThemeEntry,
  SAVED_THEME_DESCRIPTION,
  SAVED_THEME_LIMIT,
  type ThemeLibraryState,
  upsertSavedThemeEntry,
} from "./library.ts";
export { openFirstRunThemePicker, openThemeApplyProgress } from "./picker.ts";
export type { ThemePickerTab, ThemeProgress } from "./picker-options.ts";
export { runThemeLibrarySelfChecks, type ThemeSelfCheck } from "./self-checks.ts";
export { localizeCuratedTheme } from "./shipped-texts.ts";
export {
  deleteUserTheme,
  followUserThemes,
  listUserThemes,
  loadUserTheme,
  normalizeUserThemeManifest,
  renameUserTheme,
  saveUserTheme,
  type UserThemeManifest,
} from "./user-themes.ts";
