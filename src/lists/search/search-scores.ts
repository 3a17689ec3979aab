/**
 * Finds and ranks all matching links and documents of the account. Every search reads the whole tree, which is fast
 * enough to do it for each letter, and no index has to be updated.
 */
import {
  childrenInOrder,
  emojiForTag,
  FOLDER,
  QUICK_BAR_ID,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
  tagOrEmoji,
  tagTokenKeys,
} from "../../../shared/bookmarks/index.ts";
import type { SearchResult } from "../../server/state/index.ts";
import { hasTagConstraint, matchesTagConstraint, parseSearchQuery, tagKeys } from "./search-query.ts";

type SearchField = "tags" | "title" | "value" | "nickname" | "notes" | "wordcloud" | "description" | "keywords";
type Weights = readonly (readonly [field: SearchField, points: number])[];

/** The points for each occurrence of a word in a field */
export const SEARCH_FIELD_WEIGHTS: Weights = [
  ["tags", 50],
  ["title", 20],
  ["value", 20],
  ["nickname", 40],
  ["notes", 2],
  ["wordcloud", 1],
  ["description", 1],
  ["keywords", 1],
];
/** The weights for "#word" */
const HASH_WORD_WEIGHTS: Weights = [["tags", 100]];
/** The points for an item that was found only by its tags */
const TAG_POINTS = 50;
/** Texts shorter than this are also searched for at the beginnings of fields. */
const SHORT = 3;

/**
 * Returns the results, best first; those with equal points in the order in which they were added. Returns `previous`
 * itself if it has the same content.
 */
export function scoreSearchQuery(
  text: string,
  tree: StackMap,
  previous?: readonly SearchResult[] | null,
): readonly SearchResult[] {
  const query = parseSearchQuery(text);
  const { searchText } = query;
  const isConstrained = hasTagConstraint(query);
  if (!searchText && !isConstrained) return reuse([], previous);

  const candidates = searchableItems(tree).filter((record) => !isConstrained || matchesTagConstraint(record, query));
  const scores = new Map<StackRecord, number>();
  if (!searchText) for (const record of candidates) scores.set(record, TAG_POINTS);
  else {
    const lowerText = searchText.toLowerCase();
    if (searchText.length < SHORT) scoreBeginnings(lowerText, candidates, scores);
    scoreWords(lowerText, candidates, scores);
  }
  const results = [...scores].map(([{ parent_id, stack_id, value }, points]) => ({
    stack_id,
    parent_id,
    points,
    value,
  }));
  results.sort((one, other) => other.points - one.points || one.stack_id - other.stack_id);
  return reuse(
    results.map((result) => ({ ...result, stack_id: String(result.stack_id) })),
    previous,
  );
}

/** The number of occurrences of a word in a text, including overlapping ones */
export function countOccurrences(word: string, text: string): number {
  let count = 0;
  if (word) for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) count++;
  return count;
}

function searchableItems(tree: StackMap): StackRecord[] {
  return Object.keys(tree)
    .map(Number)
    .filter((parentId) => parentId !== QUICK_BAR_ID)
    .flatMap((parentId) => childrenInOrder(tree, parentId).filter(({ is_url }) => is_url !== FOLDER));
}

/** Returns a field in lower case, "" if it can't be searched. */
function textOf(record: StackRecord, field: SearchField): string {
  // The value of a document is only an id.
  if (field === "value" && record.is_url === TEXT_DOCUMENT) return "";
  return record[field]?.toLowerCase() ?? "";
}

/** Returns a word without its "#", and its weights. */
function readWord(word: string): [word: string, weights: Weights] {
  return word.startsWith("#") ? [word.slice(1), HASH_WORD_WEIGHTS] : [word, SEARCH_FIELD_WEIGHTS];
}

function scoreBeginnings(text: string, records: readonly StackRecord[], scores: Map<StackRecord, number>): void {
  const [word, weights] = readWord(text);
  if (!word) return;
  const key = tagOrEmoji(word);
  const isTagged = ({ tags }: StackRecord) =>
    tagTokenKeys(tags).some((tag) => tag.toLowerCase().startsWith(word) || tagOrEmoji(tag) === key);
  for (const record of records) {
    let points = 0;
    for (const [field, weight] of weights) {
      const value = textOf(record, field);
      if (value && (value.startsWith(word) || (field === "tags" && isTagged(record)))) points += weight;
    }
    if (points) scores.set(record, points);
  }
}

function scoreWords(text: string, records: readonly StackRecord[], scores: Map<StackRecord, number>): void {
  let candidates: readonly StackRecord[] | undefined;
  for (const part of text.split(/[-_ ]+/)) {
    const [word, weights] = readWord(part);
    if (!word) continue;
    const emoji = emojiForTag(word);
    const found = (candidates ?? records).filter((record) => {
      let points = 0;
      for (const [field, weight] of weights) {
        const value = textOf(record, field);
        let count = value && countOccurrences(word, value);
        if (!count && emoji && field === "tags" && value && tagKeys(value).includes(emoji)) count = 1;
        if (count) points += count * weight;
      }
      if (points) scores.set(record, (scores.get(record) ?? 0) + points);
      return points > 0;
    });
    // Only the first word decides which items are found. The others add points.
    candidates ??= found;
  }
}

function reuse(results: readonly SearchResult[], previous?: readonly SearchResult[] | null): readonly SearchResult[] {
  const isSame =
    previous?.length === results.length &&
    results.every(({ parent_id, stack_id, value }, place) => {
      const before = previous[place]!;
      return before.stack_id === stack_id && before.value === value && before.parent_id === parent_id;
    });
  return isSame ? previous : results;
}
