/**
 * The main process's own texts, for its dialogs, menus and status messages. They follow the operating system's
 * language, which is that of the menus and dialogs around them, not the language chosen in the application.
 */
import { app } from "electron";
import {
  DEFAULT_LANGUAGE,
  type LanguageCode,
  markersIn,
  markerText,
  normalizeLanguageCode,
  type TranslationTable,
} from "../../shared/language/index.ts";
import de from "../../shared/language/translations/de/desktop.json";
import es from "../../shared/language/translations/es/desktop.json";
import fr from "../../shared/language/translations/fr/desktop.json";

/** English has no table: its texts are the markers' own. */
const DESKTOP_TRANSLATIONS: Record<Exclude<LanguageCode, "en">, TranslationTable> = { de, es, fr };

/** The system's language where there is a table for it, else English. */
function getDesktopLanguage(): LanguageCode {
  return normalizeLanguageCode(app.getLocale()) || DEFAULT_LANGUAGE;
}

/** The marker's text in the system's language, with each "{key}" replaced by the key's value. */
export function tDesktop(text: string, replacements: Readonly<Record<string, string>> = {}): string {
  const marker = markersIn(text).next().value;
  const language = getDesktopLanguage();
  const table = language === "en" ? {} : DESKTOP_TRANSLATIONS[language];
  let result = marker ? markerText(marker, table) : text;
  for (const [key, value] of Object.entries(replacements)) result = result.replaceAll(`{${key}}`, () => value);
  return result;
}
