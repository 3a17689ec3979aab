/** An order that places items on the same topic next to each other */
import {
  FOLDER,
  type StackEntry,
  type StackMap,
  type StackRecord,
  tagTokenKeys,
} from "../../../shared/bookmarks/index.ts";

/** Only this many words of an item are compared. */
const MAX_COMPARED_WORDS = 10;
/** Shorter words in a title say little about the topic. */
const MIN_LENGTH = 4;

const TITLE_BREAK = /[\s,|;]+/;
const WORD_BREAK = /[\s,]+/;

const WEIGHTS = { tag: 10, title: 7, keyword: 2, word: 1 };

/** The words of each item for this order, cached for the lifetime of the page */
const arrWordcloud = new WeakMap<StackRecord, readonly string[]>();

/** Places each item before the first of those items with which it shares the most words. */
export function orderBySimilarity(items: readonly StackRecord[], tree: StackMap): StackRecord[] {
  for (const item of items) {
    if (item.is_url === FOLDER && tree[item.stack_id]) arrWordcloud.set(item, folderWords(item.stack_id, tree));
    else if (!arrWordcloud.has(item)) arrWordcloud.set(item, itemWords(item));
  }
  // Items are represented by their index, because a folder may contain ten thousand, and each is compared with all
  // earlier ones.
  const placed: number[] = [];
  /** Word → the items placed so far that contain it, each as often as it contains the word */
  const owners = new Map<string, number[]>();
  const overlaps = new Uint32Array(items.length);
  items.forEach((item, index) => {
    const words = arrWordcloud.get(item)!;
    let most = 0;
    for (const word of new Set(words)) {
      for (const other of owners.get(word) ?? []) {
        const overlap = ++overlaps[other]!;
        if (overlap > most) most = overlap;
      }
    }
    const bestMatch = most ? placed.findIndex((other) => overlaps[other] === most) : 0;
    placed.splice(index < 2 ? index : bestMatch, 0, index);
    overlaps.fill(0);
    for (const word of words.slice(0, MAX_COMPARED_WORDS)) {
      const others = owners.get(word);
      if (others) others.push(index);
      else owners.set(word, [index]);
    }
  });
  return placed.map((index) => items[index]!);
}

function itemWords({ keywords, nickname, tags, wordcloud }: StackRecord): string[] {
  const typed = [...tagTokenKeys(tags), ...titleWords(nickname), ...split(keywords, TITLE_BREAK)];
  const words = [...typed.map((word) => word.toLowerCase()), ...split(wordcloud, ",")];
  return words.length ? words : [nickname.toLowerCase()];
}

/** Returns the words of everything inside a folder, in descending order of their weight. */
function folderWords(folderId: number, tree: StackMap): string[] {
  const weights = new Map<string, number>();
  const add = (words: readonly string[], weight: number) => {
    for (const word of words) {
      const key = word.toLowerCase();
      weights.set(key, (weights.get(key) ?? 0) + weight);
    }
  };
  const folders = [folderId];
  // The array grows during the loop.
  for (const id of folders) {
    for (const { 0: item } of Object.values<StackEntry>(tree[id] ?? {})) {
      if (item.is_url === FOLDER) {
        folders.push(item.stack_id);
        continue;
      }
      add(tagTokenKeys(item.tags), WEIGHTS.tag);
      add(titleWords(item.nickname), WEIGHTS.title);
      add(split(item.keywords, WORD_BREAK), WEIGHTS.keyword);
      add(split(item.wordcloud, WORD_BREAK), WEIGHTS.word);
    }
  }
  return [...weights].sort(([, one], [, other]) => other - one).map(([word]) => word);
}

function titleWords(title: string): string[] {
  return split(title, TITLE_BREAK).filter((word) => word.length >= MIN_LENGTH);
}

function split(text: string | undefined, separator: RegExp | string): string[] {
  return (text ?? "").split(separator).filter(Boolean);
}
