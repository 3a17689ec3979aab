/**
 * The topics of the catalog as the engine compares them. What is computed of a list of topics is kept as long as the list, so nobody
 * may change one.
 */
import { type EvidenceProfile, hostFromValue, hostKey, phraseKey, type ReadonlyEvidence } from "./evidence.ts";
import { GENERIC_FOLDER_WORDS } from "./generic-words.ts";
import type { FolderCategory } from "./types.ts";
import { wordsFromValue } from "./words.ts";

/** A name or another text of a topic. */
interface CategoryText {
  readonly words: readonly string[];
  /** The words as one. */
  readonly phrase: string;
}

/** A topic with all that is compared of it. */
export interface KnownCategory {
  readonly category: FolderCategory;
  /** Its label, its other names, and its name in other languages, as far as they have words. */
  readonly names: readonly CategoryText[];
  readonly profile: ReadonlyEvidence;
}

/** Positions of topics in their list, by a key of their evidence. */
export type CategoryIndex = ReadonlyMap<string, readonly number[]>;

interface Lookup {
  readonly known: readonly KnownCategory[];
  /** Topics that have a key, with its weight there. */
  readonly byKey: ReadonlyMap<string, readonly (readonly [place: number, weight: number])[]>;
  readonly byName: ReadonlyMap<string, readonly number[]>;
  /** Texts in which a word stands. */
  readonly byWord: ReadonlyMap<string, readonly { place: number; words: ReadonlySet<string> }[]>;
  /** What was found of names: an account has thousands of folders and tags, and each question is about all of them. */
  readonly remembered: Map<string, KnownName>;
}

/** The name of a folder or a tag, and the topics that it means, as places in their list. */
export interface KnownName {
  /** Its words as one. */
  readonly phrase: string;
  readonly words: readonly string[];
  /** Topics that have a text with all of its words, apart from words that say nothing. */
  readonly fitting: readonly number[];
  /** Topics after which it is named. */
  readonly named: readonly number[];
}

const MOST_REMEMBERED = 50_000;

/** What names a topic or belongs to it alone weighs at least this. */
const STRONG = 6;

const lookups = new WeakMap<readonly FolderCategory[], Lookup>();

/** The key of a text: its word, or all of them together. */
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

/** The topics of a list with all that is compared of them, in its order. */
export function knownCategories(categories: readonly FolderCategory[]): readonly KnownCategory[] {
  return lookupOf(categories).known;
}

/**
 * Leads from each key to the topics that have it. What names some of them, or is one of their signals, leads to these alone.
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

/** What the catalog knows of a name. */
export function knownName(name: string, categories: readonly FolderCategory[]): KnownName {
  const { byName, byWord, remembered } = lookupOf(categories);
  const before = remembered.get(name);
  if (before) return before;
  const { phrase, words } = textOf(name);
  const telling = words.filter((word) => !GENERIC_FOLDER_WORDS.has(word));
  const texts = telling.map((word) => byWord.get(word) ?? []).sort((one, other) => one.length - other.length)[0] ?? [];
  const places = texts.filter((text) => telling.every((word) => text.words.has(word))).map(({ place }) => place);
  const known = { phrase, words, fitting: [...new Set(places)], named: byName.get(phrase) ?? [] };
  if (remembered.size === MOST_REMEMBERED) remembered.clear();
  remembered.set(name, known);
  return known;
}

/** The largest weight that each key has in one of the profiles. */
export function strongestOf(profiles: Iterable<ReadonlyEvidence>): EvidenceProfile {
  const strongest: EvidenceProfile = new Map();
  for (const profile of profiles) {
    for (const [key, weight] of profile) strongest.set(key, Math.max(strongest.get(key) ?? 0, weight));
  }
  return strongest;
}

/** What the catalog knows of a folder's name. */
export interface NameMeaning {
  /** Of all topics that the name fits. */
  semantic: ReadonlyEvidence;
  /** Of those after which the folder is named. */
  direct: ReadonlyEvidence;
}

const NO_EVIDENCE: ReadonlyEvidence = new Map();

/**
 * Tells what names mean, as far as a draft can be compared with it: of thousands of folders' names most have nothing to do with the draft, and
 * cost nothing.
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
