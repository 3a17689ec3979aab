/** Checks whether the current look can be exported and imported without changes. Nothing is changed, saved or sent. */
import { account } from "../../server/state/index.ts";
import {
  buildThemeFile,
  clampDisplayToThemes,
  convertPendingThemeToPrivateSettings,
  importThemeFileToPendingTheme,
  serializeThemeFile,
} from "../file/index.ts";
import type { ThemePageState } from "./page-state.ts";
import { buildThemeApplyReport, localApplyResult, summarizeThemeValidation, type ThemeApplyReport } from "./report.ts";
import { themeGeneratorContext } from "./write-look.ts";

/**
 * Runs the whole path in memory: settings to theme, theme to text, text back to a pending theme,
 * and that to private settings. Each stage becomes a section of the report.
 */
export function checkCurrentThemeRoundTrip(page: ThemePageState): ThemeApplyReport {
  // Works on a shallow copy, so clamping can't replace values in the account's own display
  // settings.
  const settings = { display: clampDisplayToThemes({ ...account.settings.display }) };
  const written = buildThemeFile(settings, themeGeneratorContext());
  const text = serializeThemeFile(written.theme);
  const imported = importThemeFileToPendingTheme(text);
  // After a failed import there is no pending theme to convert, so the failed result also serves
  // as the conversion section.
  const report = buildThemeApplyReport({
    export: { ...written, fileBytes: text.length },
    validation: summarizeThemeValidation(imported),
    import: imported,
    conversion: imported.ok ? convertPendingThemeToPrivateSettings(imported.pendingTheme) : imported,
    apply: localApplyResult("The round trip was checked. Nothing was applied."),
  });
  page.showThemeDiagnostics(report);
  return report;
}
