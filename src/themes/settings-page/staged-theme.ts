/** A theme that was read and checked, and can now be applied */
import {
  convertPendingThemeToPrivateSettings,
  type ThemeFileImportResult,
  type ThemeImportResult,
  type ThemeSettingsUpdates,
} from "../file/index.ts";
import type { ThemeEntrySource } from "../library/index.ts";
import { restrictUpdatesToPublicDisplay } from "./public-look.ts";

export interface StagedThemePreview {
  source: Exclude<ThemeEntrySource, "current">;
  id: string;
  /** The displayed name */
  fileName: string;
  importResult: ThemeImportResult | ThemeFileImportResult;
  conversionResult: ThemeSettingsUpdates;
}

/**
 * Converts a file to changes for the settings of this page. If the file was refused, the result contains its findings.
 */
export function convertThemeForPage(result: ThemeImportResult, isPublic: boolean): ThemeSettingsUpdates {
  const { errors, pendingTheme, warnings } = result;
  if (!pendingTheme) return { ok: false, updates: null, errors, warnings };
  const conversion = convertPendingThemeToPrivateSettings(pendingTheme);
  return isPublic ? restrictUpdatesToPublicDisplay(conversion) : conversion;
}
