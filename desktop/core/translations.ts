/**
 * Texts of the main process for its dialogs, menus and status messages. They use the language of the operating system,
 * like the menus and dialogs around them, not the one chosen in the application.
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

/** English needs no table, because the markers contain the English texts. */
const DESKTOP_TRANSLATIONS: Record<Exclude<LanguageCode, "en">, TranslationTable> = { de, es, fr };

/** Returns the system's language if there is a table for it, and English otherwise. */
function getDesktopLanguage(): LanguageCode {
  return normalizeLanguageCode(app.getLocale()) || DEFAULT_LANGUAGE;
}

/** Returns a marker's text in the system's language. `replacements` are inserted for "{key}". */
export function tDesktop(text: string, replacements: Readonly<Record<string, string>> = {}): string {
  const marker = markersIn(text).next().value;
  const language = getDesktopLanguage();
  const table = language === "en" ? {} : DESKTOP_TRANSLATIONS[language];
  let result = marker ? markerText(marker, table) : text;
  for (const [key, value] of Object.entries(replacements)) result = result.replaceAll(`{${key}}`, () => value);
  return result;
}
