/** The language of the search field: words, "tags:baking", "has:tags" and "no:tags". */
import { type StackRecord, tagOrEmoji, tagTokenKeys, tokenizeTags } from "../../../shared/bookmarks/index.ts";

export interface SearchQuery {
  /** What is left for the words. */
  searchText: string;
  /** Every result carries all of these. */
  tagFilters: string[];
  /** Results carry some tag, or none. */
  hasTagsFilter: boolean;
  noTagsFilter: boolean;
}

const TAG_PREFIX = /(?<!\S)tags:(?=\S)/gi;
const TAG_PRESENCE = /(?:^|\s)(has|no):tags?\b/gi;

/** Reads what somebody has typed. */
export function parseSearchQuery(text: string): SearchQuery {
  const tagFilters: string[] = [];
  let words = "";
  let readTo = 0;
  for (const { 0: prefix, index } of text.matchAll(TAG_PREFIX)) {
    // It stands in a quoted tag of the filter before.
    if (index < readTo) continue;
    const start = index + prefix.length;
    const end = start + lengthOfTags(text.slice(start));
    const tags = keysOf(text.slice(start, end));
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

/** Whether a query says anything about tags, apart from its words. */
export function hasTagConstraint({ hasTagsFilter, noTagsFilter, tagFilters }: SearchQuery): boolean {
  return tagFilters.length > 0 || hasTagsFilter || noTagsFilter;
}

/** Whether an item carries the tags that a query asks for. */
export function matchesTagConstraint({ tags }: Pick<StackRecord, "tags">, query: SearchQuery): boolean {
  if (!hasTagConstraint(query)) return true;
  const keys = tags ? keysOf(tags) : [];
  if (keys.length ? query.noTagsFilter : query.hasTagsFilter) return false;
  return query.tagFilters.every((tag) => keys.includes(tag));
}

/** The tags of a text as they are compared. */
export function keysOf(tags: string): string[] {
  return tagTokenKeys(tags).map(tagOrEmoji).filter(Boolean);
}

/** How far the tags of a filter reach: a blank ends them, unless it stands in quotes. */
function lengthOfTags(text: string): number {
  let end = 0;
  for (const token of tokenizeTags(text)) {
    if (/\s/.test(text.slice(end, token.start))) break;
    end = token.end;
  }
  return end;
}
