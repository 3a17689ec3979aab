/** Languages and texts, for pages and the server */
export { doubleEncodeURIComponent } from "./double-encode.ts";
export { joinTexts } from "./join-texts.ts";
export {
  DEFAULT_LANGUAGE,
  LANGUAGE_STORAGE_KEY,
  LANGUAGES,
  type LanguageCode,
  type LanguageRecord,
  normalizeLanguageCode,
  normalizeLanguageModified,
  normalizeLanguageRecord,
} from "./language-record.ts";
export { commonEnds, mergeTexts, moveCaret } from "./text-changes.ts";
export {
  markersIn,
  markerText,
  mayHoldMarker,
  soleMarker,
  type TranslationMarker,
  type TranslationTable,
  translateMarkers,
} from "./translation-marker.ts";
