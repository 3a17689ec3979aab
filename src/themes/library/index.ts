/**
 * The lists of themes, and choosing one
 *
 * - `catalog.ts`: the themes that come with the application
 * - `user-themes.ts`: the themes that the account has saved
 * - `library.ts`: all themes that the settings page shows
 * - `picker.ts`: choosing a theme, with the progress of applying it
 */
export {
  type CuratedThemeEntry,
  type CuratedThemeGroup,
  type CuratedThemeManifest,
  findCuratedTheme,
  getCuratedThemeFileUrl,
  getCuratedThemePreviewUrl,
  getFirstRunCuratedTheme,
  loadCuratedThemeManifest,
  normalizeCuratedThemeManifest,
} from "./catalog.ts";
export {
  CURRENT_LOOK,
  type ThemeEntryActions,
  type ThemeEntrySource,
  type ThemeEntryState,
  type ThemeLibraryEntry,
  type ThemeMetadata,
  type ThemePrivacy,
  type ThemeTarget,
  themeIdOf,
} from "./entry.ts";
export {
  checkSavedThemeLimit,
  createImportedThemeEntry,
  createThemeLibraryState,
  IMPORTED_THEME_ID,
  LIBRARY_UNAVAILABLE_REASON,
  type LibrarySelection,
  type LibraryStatus,
  loadThemeLibraryState,
  normalizeSavedThemeEntry,
  type RawSavedTheme,
  renameSavedThemeEntry,
  SAVED_THEME_DESCRIPTION,
  SAVED_THEME_LIMIT,
  type SavedThemeEntry,
  type SavedThemeLimit,
  type ThemeLibraryOptions,
  type ThemeLibraryState,
  upsertSavedThemeEntry,
} from "./library.ts";
export { openFirstRunThemePicker, openThemeApplyProgress } from "./picker.ts";
export type {
  PickableTheme,
  ThemePickerOptions,
  ThemePickerResult,
  ThemePickerTab,
  ThemeProgress,
} from "./picker-options.ts";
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
  type UserThemeChange,
  type UserThemeManifest,
} from "./user-themes.ts";
