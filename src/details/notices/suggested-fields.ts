/** Which of the things that a page says of itself are offered to people for a link that has its own. */
import { isSoundPage, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { SiteDataField } from "../../lists/index.ts";

type Suggestion = NonNullable<StackRecord["_proxySuggestion"]>;

export const FIELDS: readonly SiteDataField[] = ["title", "icon", "description"];

/** The field of a record that holds it. */
export function recordField(field: SiteDataField): "nickname" | "icon" | "description" {
  return field === "title" ? "nickname" : field;
}

/** What the page has for a field, or "". */
export function suggestedValue(suggestion: Suggestion, field: SiteDataField): string {
  if (!suggestion._proxy_quality?.[`has_${field}`]) return "";
  return (field === "title" ? suggestion.nickname || suggestion.title : suggestion[field]) ?? "";
}

/** What differs from what the link has. What it lacks is filled in without a question. */
export function suggestedFields(record: StackRecord, suggestion: Suggestion): SiteDataField[] {
  if (!isSoundPage(suggestion)) return [];
  return FIELDS.filter((field) => {
    const own = record[recordField(field)];
    const value = suggestedValue(suggestion, field);
    // The server has looked for an icon only because there was none.
    const isAnswered = field === "icon" && suggestion._missingIconOnly;
    return own && value && value !== own && !isAnswered;
  });
}
