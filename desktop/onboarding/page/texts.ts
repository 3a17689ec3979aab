/**
 * The texts of the onboarding page in its language. The page is a file of its own beside the main process, where the
 * pages' translation service can't load its tables: it carries the few that it needs.
 */
import {
  DEFAULT_LANGUAGE,
  type LanguageCode,
  markerText,
  normalizeLanguageCode,
  soleMarker,
  type TranslationTable,
} from "../../../shared/language/index.ts";
import de from "../../../shared/language/translations/de/onboarding.json";
import es from "../../../shared/language/translations/es/onboarding.json";
import fr from "../../../shared/language/translations/fr/onboarding.json";

const TRANSLATIONS: Readonly<Record<LanguageCode, TranslationTable>> = { en: {}, de, es, fr };

export const IS_MAC: boolean = navigator.platform.startsWith("Mac");

/** What people read outside macOS in the place of a text that speaks of the Mac, by the id of that text. */
const NEUTRAL_TEXTS: Readonly<Record<string, string>> = {
  jot90q: "[[Dovenix for your desktop =oe4d1k]]",
  bqszta: "[[Taskbar preview =m2tq8b]]",
  dffera: "[[Dovenix taskbar icon =x5ctw3]]",
  "4qymdq": "[[Dovenix lives in your taskbar =r7w1dn]]",
  o8lh3g:
    "[[Look for the Dovenix icon at the end of your taskbar, or behind the small arrow there. Its menu is your control center for opening the app or quitting it. =k9f3ze]]",
  "8fixsg": "[[Use this shortcut anywhere to show or hide Dovenix. =h6u2pa]]",
  d9xjww:
    "[[Dovenix checks for app updates automatically. You can choose whether updates download in the background. =w3n8ys]]",
};

/** The language of the web view, which is the system's, until another one is known or chosen. */
let language: LanguageCode = normalizeLanguageCode(navigator.language) || DEFAULT_LANGUAGE;

export function activeLanguage(): LanguageCode {
  return language;
}

/** A marker's text in the active language; any other text as it is. */
export function translate(text: string): string {
  const marker = soleMarker(text);
  if (!marker) return text;
  const neutral = IS_MAC ? undefined : soleMarker(NEUTRAL_TEXTS[marker.id] ?? "");
  return markerText(neutral ?? marker, TRANSLATIONS[language]);
}

/** Gives an element a text that follows the language from now on. */
export function showText(element: HTMLElement, text: string): void {
  element.dataset["i18n"] = text;
  element.textContent = translate(text);
}

/** Shows the page's texts in a language. */
export function applyTranslations(chosen: LanguageCode): void {
  language = chosen;
  document.documentElement.lang = chosen;
  document.title = translate("[[Welcome to Dovenix =d6a020]]");
  for (const element of document.querySelectorAll<HTMLElement>("[data-i18n]")) {
    element.textContent = translate(element.dataset["i18n"]!);
  }
  for (const name of ["aria-label", "alt", "title"]) {
    for (const element of document.querySelectorAll(`[data-i18n-${name}]`)) {
      element.setAttribute(name, translate(element.getAttribute(`data-i18n-${name}`)!));
    }
  }
}
