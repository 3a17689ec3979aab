/**
 * Theme files: their content, reading, writing and checking them, and the settings that they change. This is pure logic
 * that doesn't touch the page, the account or the window. To read a file, call `importThemeFileToPendingThemeAsync`,
 * then `convertPendingThemeToPrivateSettings`; to write one, `buildThemeFile`, then `encodeCompressedThemeFile`.
 */
export { bytesFromBase64 } from "./base64.ts";
export { type CompressedThemeFile, encodeCompressedThemeFile, THEME_MIME_TYPE } from "./codec.ts";
export {
  convertPendingThemeToPrivateSettings,
  type ThemeDesktopUpdates,
  type ThemeDisplayUpdates,
  type ThemeSettingsUpdates,
  type ThemeUpdates,
} from "./convert.ts";
export {
  createThemeFileSizeRejection,
  importThemeFileToPendingTheme,
  importThemeFileToPendingThemeAsync,
  type ThemeFileImportResult,
  type ThemeImportOptions,
  type ThemeImportResult,
} from "./import.ts";
export { createThemeIssue, type ThemeIssue } from "./issues.ts";
export * from "./schema.ts";
export { cleanThemeText, plainThemeText } from "./texts.ts";
export {
  DEFAULT_THEME_DISPLAY_STATE,
  DESKTOP_THEME_DEFAULTS,
  isPlainObject,
  normalizeDesktopThemeSettings,
  normalizeDesktopThemeValue,
  type PlainObject,
  toIsoTimestamp,
} from "./values.ts";
export { buildThemeFile, clampDisplayToThemes, serializeThemeFile, type ThemeFileWriteOptions } from "./writer.ts";
