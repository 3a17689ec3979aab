/** Languages and texts, for pages and the server */
export { doubleEncodeURIComponent } from "./double-encode.ts";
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
export { addedPieces, isWord, mergeTextVersions, placesIn } from "./merge-text-versions.ts";
export { moveCaret } from "./move-caret.ts";
export { commonEnds, isInWord, piecesOf } from "./text-changes.ts";
export {
  markersIn,
  markerText,
  mayContainMarker,
  soleMarker,
  type TranslationMarker,
  type TranslationTable,
  translateMarkers,
} from "./translation-marker.ts";
