/** What others may use of `src/core/texts/`. */
export {
  chooseLanguageRecord,
  currentLanguage,
  type LanguageChoice,
  lang,
  languageReady,
  setLanguage,
  translateHtml,
} from "./translations.ts";
