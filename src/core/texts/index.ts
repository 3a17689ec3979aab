/** What others may use of `src/core/texts/`. */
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
