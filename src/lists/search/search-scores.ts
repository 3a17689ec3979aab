/**
 * Finds and ranks what a query means among all links and documents of the account. Each run walks over the whole tree: that is
 * fast enough for every letter that somebody types, and nothing has to be kept in step with the tree.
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
import { hasTagConstraint, keysOf, matchesTagConstraint, parseSearchQuery } from "./search-query.ts";

type SearchField = "tags" | "title" | "value" | "nickname" | "notes" | "wordcloud" | "description" | "keywords";
type Weights = readonly (readonly [field: SearchField, points: number])[];

/** The points that a word earns with each place at which it stands in a field. */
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
/** The same for "#word". */
const HASH_WORD_WEIGHTS: Weights = [["tags", 100]];
/** What an item gets that is found by its tags alone. */
const TAG_POINTS = 50;
/** A text this short is also looked for at the beginnings of fields. */
const SHORT = 3;

/**
 * The best first; equals in the order in which they were added. Where that is what `previous` holds already, that same list is
 * answered.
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

/** At how many places a word stands in a text, also where these overlap. */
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

/** A field in lower case; "" where there is nothing to find. */
function textOf(record: StackRecord, field: SearchField): string {
  // A document's value is no text that anybody reads.
  if (field === "value" && record.is_url === TEXT_DOCUMENT) return "";
  return record[field]?.toLowerCase() ?? "";
}

/** A word without its "#", and what it earns where. */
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
        if (!count && emoji && field === "tags" && value && keysOf(value).includes(emoji)) count = 1;
        if (count) points += count * weight;
      }
      if (points) scores.set(record, (scores.get(record) ?? 0) + points);
      return points > 0;
    });
    // The first word finds, the others only rank.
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
