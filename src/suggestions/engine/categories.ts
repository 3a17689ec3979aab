/**
 * The topics of the catalog, prepared for comparisons. Derived data is cached per list of topics, so lists must not be
 * changed.
 */
import { type EvidenceProfile, hostFromValue, hostKey, phraseKey, type ReadonlyEvidence } from "./evidence.ts";
import { GENERIC_FOLDER_WORDS } from "./generic-words.ts";
import type { FolderCategory } from "./types.ts";
import { wordsFromValue } from "./words.ts";

/** A name or another text of a topic */
interface CategoryText {
  readonly words: readonly string[];
  /** The words, joined */
  readonly phrase: string;
}

/** A topic with the data for comparing it */
export interface KnownCategory {
  readonly category: FolderCategory;
  /** Its label, its other names, and its translated names, unless they contain no comparable words */
  readonly names: readonly CategoryText[];
  readonly profile: ReadonlyEvidence;
}

/** The indices of topics by the keys of their evidence */
export type CategoryIndex = ReadonlyMap<string, readonly number[]>;

interface Lookup {
  readonly known: readonly KnownCategory[];
  /** The topics that contain a key, with its weight */
  readonly byKey: ReadonlyMap<string, readonly (readonly [place: number, weight: number])[]>;
  readonly byName: ReadonlyMap<string, readonly number[]>;
  /** The texts that contain a word */
  readonly byWord: ReadonlyMap<string, readonly { place: number; words: ReadonlySet<string> }[]>;
  /**
   * Cached results for names, because an account has thousands of folders and tags, and every request uses all of them
   */
  readonly remembered: Map<string, KnownName>;
}

/** The name of a folder or tag, and the indices of the topics it refers to */
export interface KnownName {
  /** Its words, joined */
  readonly phrase: string;
  readonly words: readonly string[];
  /** Topics with a text that contains all of its words, ignoring those without meaning */
  readonly fitting: readonly number[];
  /** Topics with exactly this name */
  readonly named: readonly number[];
}

const MAX_REMEMBERED = 50_000;

/** The minimum weight of the names and signals of a topic */
const STRONG = 6;

const lookups = new WeakMap<readonly FolderCategory[], Lookup>();

/** The keys of texts as a whole: a single word, or all words together */
export function wholeItemKeys(texts: readonly string[]): Set<string> {
  const keys = new Set<string>();
  for (const text of texts) {
    const words = wordsFromValue(text);
    if (words.length) keys.add(words.length === 1 ? words[0]! : phraseKey(words));
  }
  return keys;
}

export function domainKeys({ domains }: FolderCategory): string[] {
  return domains.map(hostFromValue).filter(Boolean).map(hostKey);
}

function categoryProfile(category: FolderCategory): EvidenceProfile {
  const profile: EvidenceProfile = new Map();
  const raise = (keys: Iterable<string>, weight: number) => {
    for (const key of keys) profile.set(key, Math.max(profile.get(key) ?? 0, weight));
  };
  raise(wholeItemKeys([category.label]), 8);
  raise(wholeItemKeys(category.aliases), 7);
  raise(wholeItemKeys(category.signals), STRONG);
  raise(domainKeys(category), STRONG);
  raise(wholeItemKeys(category.terms), 3);
  return profile;
}

function textOf(text: string): CategoryText {
  const words = wordsFromValue(text);
  return { words, phrase: words.join(" ") };
}

function appendTo<Key, Value>(lists: Map<Key, Value[]>, key: Key, value: Value): void {
  const list = lists.get(key);
  if (list) list.push(value);
  else lists.set(key, [value]);
}

function lookupOf(categories: readonly FolderCategory[]): Lookup {
  const existing = lookups.get(categories);
  if (existing) return existing;
  const byKey = new Map<string, [number, number][]>();
  const byName = new Map<string, number[]>();
  const byWord = new Map<string, { place: number; words: ReadonlySet<string> }[]>();
  const known = categories.map((category, place) => {
    const { aliases, label, signals, terms, translations = [] } = category;
    const names = [label, ...aliases, ...translations].map(textOf).filter(({ phrase }) => phrase);
    const profile = categoryProfile(category);
    for (const [key, weight] of profile) appendTo(byKey, key, [place, weight]);
    for (const phrase of new Set(names.map((name) => name.phrase))) appendTo(byName, phrase, place);
    for (const { words } of [...names, ...[...signals, ...terms].map(textOf)]) {
      const text = { place, words: new Set(words) };
      for (const word of text.words) appendTo(byWord, word, text);
    }
    return { category, names, profile };
  });
  const lookup = { known, byKey, byName, byWord, remembered: new Map() };
  lookups.set(categories, lookup);
  return lookup;
}

/** The prepared topics, in the order of the list */
export function knownCategories(categories: readonly FolderCategory[]): readonly KnownCategory[] {
  return lookupOf(categories).known;
}

/**
 * Maps each key to the topics that contain it. If a key is a name or signal of some topics, only these are included.
 */
export function buildCategoryIndex(categories: readonly FolderCategory[] = []): CategoryIndex {
  const index = new Map<string, readonly number[]>();
  for (const [key, entries] of lookupOf(categories).byKey) {
    const strong = entries.filter(([, weight]) => weight >= STRONG);
    index.set(
      key,
      (strong.length ? strong : entries).map(([place]) => place),
    );
  }
  return index;
}

/** The topics that a name refers to */
export function knownName(name: string, categories: readonly FolderCategory[]): KnownName {
  const { byName, byWord, remembered } = lookupOf(categories);
  const before = remembered.get(name);
  if (before) return before;
  const { phrase, words } = textOf(name);
  const telling = words.filter((word) => !GENERIC_FOLDER_WORDS.has(word));
  const texts = telling.map((word) => byWord.get(word) ?? []).sort((one, other) => one.length - other.length)[0] ?? [];
  const places = texts.filter((text) => telling.every((word) => text.words.has(word))).map(({ place }) => place);
  const known = { phrase, words, fitting: [...new Set(places)], named: byName.get(phrase) ?? [] };
  if (remembered.size === MAX_REMEMBERED) remembered.clear();
  remembered.set(name, known);
  return known;
}

/** The maximum weight of each key in any of the profiles */
export function strongestOf(profiles: Iterable<ReadonlyEvidence>): EvidenceProfile {
  const strongest: EvidenceProfile = new Map();
  for (const profile of profiles) {
    for (const [key, weight] of profile) strongest.set(key, Math.max(strongest.get(key) ?? 0, weight));
  }
  return strongest;
}

/** The meaning of a folder's name */
export interface NameMeaning {
  /** The evidence of all topics that match the name */
  semantic: ReadonlyEvidence;
  /** The evidence of the topics after which the folder is named */
  direct: ReadonlyEvidence;
}

const NO_EVIDENCE: ReadonlyEvidence = new Map();

/**
 * Returns a function for the meaning of names, limited to what a draft can be compared with. Most of thousands of
 * folder names have nothing in common with the draft and cost no time.
 */
export function meaningFor(
  draftProfile: ReadonlyEvidence,
  categories: readonly FolderCategory[],
): (name: string) => NameMeaning {
  const { byKey } = lookupOf(categories);
  const shared = new Map<number, EvidenceProfile>();
  for (const key of draftProfile.keys()) {
    for (const [place, weight] of byKey.get(key) ?? []) {
      const profile = shared.get(place) ?? new Map();
      shared.set(place, profile.set(key, weight));
    }
  }
  const merge = (places: readonly number[]) => {
    if (!places.length) return NO_EVIDENCE;
    const profiles = places.map((place) => shared.get(place)).filter((profile) => profile !== undefined);
    return profiles.length > 1 ? strongestOf(profiles) : (profiles[0] ?? NO_EVIDENCE);
  };
  return (name) => {
    if (!shared.size) return { semantic: NO_EVIDENCE, direct: NO_EVIDENCE };
    const { fitting, named } = knownName(name, categories);
    return { semantic: merge(fitting), direct: merge(named) };
  };
}
