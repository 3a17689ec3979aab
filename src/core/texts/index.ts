/** Translations, dates and times */
export { formatDate, formatRelativeDate, parseServerTimestamp, relativeTime } from "./times.ts";
export {
  chooseLanguageRecord,
  currentLanguage,
  type LanguageChoice,
  lang,
  languageReady,
  setLanguage,
  translateHtml,
} from "./translations.ts";
