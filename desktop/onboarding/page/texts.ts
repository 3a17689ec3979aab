/**
 * The texts of the onboarding page in its language. The page is a separate file next to the main process, where the
 * translation service of other pages can't load its tables, so it contains the few texts that it needs.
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

/** Replaces texts that mention the Mac on other systems, by the id of the original text */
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

/** The system's language, until another one is loaded or chosen */
let language: LanguageCode = normalizeLanguageCode(navigator.language) || DEFAULT_LANGUAGE;

export function activeLanguage(): LanguageCode {
  return language;
}

/** Returns a marker's text in the current language, and other texts unchanged. */
export function translate(text: string): string {
  const marker = soleMarker(text);
  if (!marker) return text;
  const neutral = IS_MAC ? undefined : soleMarker(NEUTRAL_TEXTS[marker.id] ?? "");
  return markerText(neutral ?? marker, TRANSLATIONS[language]);
}

/** Sets the text of an element and updates it when the language changes. */
export function showText(element: HTMLElement, text: string): void {
  element.dataset["i18n"] = text;
  element.textContent = translate(text);
}

/** Changes the language of the page. */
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
