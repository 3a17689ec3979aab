/** What others may use of `src/suggestions/kept/`: its line in the settings, loaded with these. */
export { keptSuggestionsRow } from "./settings-row.ts";
