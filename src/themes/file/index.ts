/**
 * Theme files: their content, reading, writing and checking them, and the settings that they change. This is pure logic
 * that doesn't touch the page, the account or the window. To read a file, call `importThemeFileToPendingThemeAsync`,
 * then `convertPendingThemeToPrivateSettings`; to write one, `buildThemeFile`, then `encodeCompressedThemeFile`.
 */
export { describeThemeAsset, embedThemeAsset, readBackgroundImageMeta, validateThemeAssets } from "./assets.ts";
export {
  type BackgroundImageMeta,
  normalizeBackgroundImageValue,
  sanitizeBackgroundImageMeta,
  THEME_BACKGROUND_META_LIMITS,
} from "./background-meta.ts";
export { bytesFromBase64 } from "./base64.ts";
export {
  type CompressedThemeFile,
  type DecodedThemeFileInput,
  decodeThemeFileInput,
  encodeCompressedThemeFile,
  THEME_MIME_TYPE,
  THEME_TEXT_FORM_PREFIX,
} from "./codec.ts";
export {
  convertPendingThemeToPrivateSettings,
  type ThemeConversionOptions,
  type ThemeDesktopUpdates,
  type ThemeDisplayUpdates,
  type ThemeSettingsUpdates,
  type ThemeUpdates,
  type ThemeValueUpdates,
} from "./convert.ts";
export {
  createThemeFileSizeRejection,
  importThemeFileToPendingTheme,
  importThemeFileToPendingThemeAsync,
  type PendingTheme,
  type ThemeFileImportResult,
  type ThemeImportOptions,
  type ThemeImportResult,
} from "./import.ts";
export { createThemeIssue, FirstIssues, type IssueList, type ThemeIssue } from "./issues.ts";
export * from "./schema.ts";
export {
  cleanThemeText,
  isRemoteOrExecutableReference,
  isSafeThemeText,
  plainThemeText,
} from "./texts.ts";
export {
  base64DecodedByteCount,
  cloneThemeJson,
  DEFAULT_THEME_DISPLAY_STATE,
  DESKTOP_THEME_DEFAULTS,
  isDefaultThemeFieldValue,
  isParsableDate,
  isPlainObject,
  matchesImageSignature,
  normalizeDesktopThemeSettings,
  normalizeDesktopThemeValue,
  normalizeHexColor,
  normalizeThemeFieldValue,
  type PlainObject,
  toIsoTimestamp,
} from "./values.ts";
export {
  buildThemeFile,
  clampDisplayToThemes,
  serializeThemeFile,
  type ThemeFileWriteOptions,
  type ThemeFileWriteResult,
} from "./writer.ts";
