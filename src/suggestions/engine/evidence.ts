/**
 * What bookmarks, folders and topics are compared by: words, phrases of two or three of them, and sites, each with a weight.
 * Free of the DOM.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { FiledDraft } from "../types.ts";
import { wordsFromValue } from "./words.ts";

/** Evidence by its key. Pages bring any word, "constructor" among them: no plain object could hold them. */
export type EvidenceProfile = Map<string, number>;
export type ReadonlyEvidence = ReadonlyMap<string, number>;

/** A text, or texts whose words don't run into each other. */
type Texts = string | undefined | null | readonly string[];

const PHRASE = "phrase:";
const LONGEST_PHRASE = 3;
/** However often a folder repeats a word, it counts no more than this. */
export const MOST_WEIGHT = 24;

/** Below these a country gives out names: "example.co.uk" is a site, "co.uk" is none. */
const SECOND_LEVEL_LABELS = new Set(["ac", "co", "com", "gov", "net", "org", "edu"]);
const SCHEME = /^[a-z][a-z0-9+.-]*:\/\//i;

export const phraseKey = (words: readonly string[]) => PHRASE + words.join(" ");
export const hostKey = (host: string) => `host:${host}`;
/** How many words a key has. */
export const wordsInKey = (key: string) => (key.startsWith(PHRASE) ? key.split(" ").length : 1);
export const isPhraseKey = (key: string) => key.startsWith(PHRASE);
/** A text's words as one, by which names are compared. */
export const normalizedPhrase = (value: unknown) => wordsFromValue(value).join(" ");

/** The phrases of each text. */
export function phrasesFromValue(value: Texts): string[] {
  return textsOf(value).flatMap((text) => phrasesOf(wordsFromValue(text)));
}

function phrasesOf(words: readonly string[]): string[] {
  const phrases: string[] = [];
  for (let length = 2; length <= LONGEST_PHRASE; length++) {
    for (let start = 0; start + length <= words.length; start++) {
      phrases.push(phraseKey(words.slice(start, start + length)));
    }
  }
  return phrases;
}

const textsOf = (value: Texts): readonly string[] => (typeof value === "string" ? [value] : (value ?? []));

/** The host of an address, which may lack its scheme; "" where there is none. */
export function hostFromValue(value: unknown): string {
  const text = String(value ?? "").trim();
  if (!text) return "";
  const host = URL.parse(SCHEME.test(text) ? text : `https://${text}`)?.hostname ?? "";
  return host.toLowerCase().replace(/^www\./, "");
}

/** The site of an address and those above it. */
export function hostKeysOfUrl(value: unknown): string[] {
  const host = hostFromValue(value);
  if (!host) return [];
  const labels = host.split(".").filter(Boolean);
  const isBelowCountry = labels.at(-1)?.length === 2 && SECOND_LEVEL_LABELS.has(labels.at(-2) ?? "");
  const starts = Math.max(1, labels.length - (isBelowCountry ? 3 : 2) + 1);
  return Array.from({ length: starts }, (_, start) => hostKey(labels.slice(start).join(".")));
}

function add(profile: EvidenceProfile, key: string, weight: number): void {
  profile.set(key, (profile.get(key) ?? 0) + weight);
}

function addWords(profile: EvidenceProfile, value: Texts, weight: number, withPhrases = false): void {
  for (const text of textsOf(value)) {
    const words = wordsFromValue(text);
    for (const word of words) add(profile, word, weight);
    if (withPhrases) for (const phrase of phrasesOf(words)) add(profile, phrase, weight);
  }
}

/** Adds one profile to another; with -1 it takes back what it has added. */
export function mergeEvidenceProfile(target: EvidenceProfile, source: ReadonlyEvidence, factor = 1): EvidenceProfile {
  for (const [key, weight] of source) {
    const sum = (target.get(key) ?? 0) + weight * factor;
    if (sum > 0) target.set(key, sum);
    else target.delete(key);
  }
  return target;
}

/** What a folder's name says. */
export function buildFolderNameProfile(name: string, weight = 8): EvidenceProfile {
  const profile: EvidenceProfile = new Map();
  addWords(profile, name, weight, true);
  return profile;
}

/** What is known of a bookmark that somebody is writing, and of the place that is chosen for it. */
export function buildDraftProfile(draft: FiledDraft = {}): EvidenceProfile {
  const profile: EvidenceProfile = new Map();
  addWords(profile, draft.tags, 12, true);
  addWords(profile, draft.title, 8, true);
  for (const key of hostKeysOfUrl(draft.url)) add(profile, key, 8);
  addWords(profile, draft.parentFolderName, 4, true);
  addWords(profile, draft.keywords, 6, true);
  addWords(profile, draft.description, 4);
  addWords(profile, draft.url, 3);
  addWords(profile, draft.ancestorFolderNames, 2, true);
  addWords(profile, draft.pageWords, 1);
  return profile;
}

/** What a stored bookmark says of the folder in which it lies. */
export function buildBookmarkProfile(
  bookmark: Partial<
    Pick<StackRecord, "nickname" | "title" | "tags" | "keywords" | "description" | "value" | "wordcloud">
  >,
): EvidenceProfile {
  const profile: EvidenceProfile = new Map();
  addWords(profile, bookmark.tags, 12, true);
  addWords(profile, bookmark.nickname || bookmark.title, 8, true);
  addWords(profile, bookmark.keywords, 6, true);
  addWords(profile, bookmark.description, 4);
  addWords(profile, bookmark.value, 3);
  addWords(profile, bookmark.wordcloud, 1);
  return profile;
}

/** How well the second profile fits the first, which is the draft's. */
export function scoreProfiles(profile: ReadonlyEvidence, other: ReadonlyEvidence | undefined): number {
  if (!other) return 0;
  let score = 0;
  // The sum is the same from either side, and one of them is often much smaller.
  if (other.size < profile.size) {
    for (const [key, weight] of other) score += (profile.get(key) ?? 0) * Math.min(weight, MOST_WEIGHT);
  } else {
    for (const [key, weight] of profile) score += weight * Math.min(other.get(key) ?? 0, MOST_WEIGHT);
  }
  return score;
}
