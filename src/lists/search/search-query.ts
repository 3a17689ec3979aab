/** Parses the text in the search field: words, "tags:baking", "has:tags" and "no:tags". */
import { type StackRecord, tagOrEmoji, tagTokenKeys, tokenizeTags } from "../../../shared/bookmarks/index.ts";

export interface SearchQuery {
  /** The remaining text without filters */
  searchText: string;
  /** Results must have all of these tags. */
  tagFilters: string[];
  /** Results must have at least one tag, or none at all. */
  hasTagsFilter: boolean;
  noTagsFilter: boolean;
}

const TAG_PREFIX = /(?<!\S)tags:(?=\S)/gi;
const TAG_PRESENCE = /(?:^|\s)(has|no):tags?\b/gi;

/** Parses a search text. */
export function parseSearchQuery(text: string): SearchQuery {
  const tagFilters: string[] = [];
  let words = "";
  let readTo = 0;
  for (const { 0: prefix, index } of text.matchAll(TAG_PREFIX)) {
    // This is inside a quoted tag of the previous filter.
    if (index < readTo) continue;
    const start = index + prefix.length;
    const end = start + lengthOfTags(text.slice(start));
    const tags = tagKeys(text.slice(start, end));
    if (!tags.length) continue;
    tagFilters.push(...tags);
    words += `${text.slice(readTo, index)} `;
    readTo = end;
  }
  words += text.slice(readTo);

  const presence = new Set<string>();
  const searchText = words.replace(TAG_PRESENCE, (_match, word: string) => {
    presence.add(word.toLowerCase());
    return " ";
  });
  return {
    searchText: searchText.replace(/\s+/g, " ").trim(),
    tagFilters,
    hasTagsFilter: presence.has("has"),
    noTagsFilter: presence.has("no"),
  };
}

/** Whether a query restricts the tags, apart from its words */
export function hasTagConstraint({ hasTagsFilter, noTagsFilter, tagFilters }: SearchQuery): boolean {
  return tagFilters.length > 0 || hasTagsFilter || noTagsFilter;
}

/** Whether an item has the tags that a query asks for */
export function matchesTagConstraint({ tags }: Pick<StackRecord, "tags">, query: SearchQuery): boolean {
  if (!hasTagConstraint(query)) return true;
  const keys = tags ? tagKeys(tags) : [];
  if (keys.length ? query.noTagsFilter : query.hasTagsFilter) return false;
  return query.tagFilters.every((tag) => keys.includes(tag));
}

/** Returns the tags of a text in the form in which they are compared. */
export function tagKeys(tags: string): string[] {
  return tagTokenKeys(tags).map(tagOrEmoji).filter(Boolean);
}

/** The length of a filter's tags, which end with a space outside quotes */
function lengthOfTags(text: string): number {
  let end = 0;
  for (const token of tokenizeTags(text)) {
    if (/\s/.test(text.slice(end, token.start))) break;
    end = token.end;
  }
  return end;
}
