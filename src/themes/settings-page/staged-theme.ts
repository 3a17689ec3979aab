/** A theme that was read and checked, and waits to be applied. */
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
  /** What people call it. */
  fileName: string;
  importResult: ThemeImportResult | ThemeFileImportResult;
  conversionResult: ThemeSettingsUpdates;
}

/** What a file that was read means for the settings of this page. One that wasn't read keeps its findings. */
export function convertThemeForPage(result: ThemeImportResult, isPublic: boolean): ThemeSettingsUpdates {
  const { errors, pendingTheme, warnings } = result;
  if (!pendingTheme) return { ok: false, updates: null, errors, warnings };
  const conversion = convertPendingThemeToPrivateSettings(pendingTheme);
  return isPublic ? restrictUpdatesToPublicDisplay(conversion) : conversion;
}
