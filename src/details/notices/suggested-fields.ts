/** Determines which data of a web page to offer for a link that already has its own */
import { isActualPage, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { SiteDataField } from "../../lists/index.ts";

type Suggestion = NonNullable<StackRecord["_proxySuggestion"]>;

export const FIELDS: readonly SiteDataField[] = ["title", "icon", "description"];

/** The field of a record that contains it */
export function recordField(field: SiteDataField): "nickname" | "icon" | "description" {
  return field === "title" ? "nickname" : field;
}

/** The web page's value for a field, or "" */
export function suggestedValue(suggestion: Suggestion, field: SiteDataField): string {
  if (!suggestion._proxy_quality?.[`has_${field}`]) return "";
  return (field === "title" ? suggestion.nickname || suggestion.title : suggestion[field]) ?? "";
}

/** The fields in which the web page differs from the link. Empty fields are filled without asking. */
export function suggestedFields(record: StackRecord, suggestion: Suggestion): SiteDataField[] {
  if (!isActualPage(suggestion)) return [];
  return FIELDS.filter((field) => {
    const own = record[recordField(field)];
    const value = suggestedValue(suggestion, field);
    // There was no icon before the page was read, so this is the page's, which has another name once it is stored.
    const isAnswered = field === "icon" && suggestion._missingIconOnly;
    return own && value && value !== own && !isAnswered;
  });
}
