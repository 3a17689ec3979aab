/**
 * The evidence by which bookmarks, folders and topics are compared: words, phrases of two or three words, and hosts,
 * each with a weight. Doesn't use the DOM.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { LocatedDraft } from "../types.ts";
import { wordsFromValue } from "./words.ts";

/** Evidence by key. A map, because pages may contain any word, including "constructor". */
export type EvidenceProfile = Map<string, number>;
export type ReadonlyEvidence = ReadonlyMap<string, number>;

/** One or more texts. Phrases don't extend from one to the next. */
type Texts = string | undefined | null | readonly string[];

const PHRASE = "phrase:";
const MAX_PHRASE = 3;
/** The maximum weight of a word, however often a folder repeats it */
export const MAX_WEIGHT = 24;

/** Domains are registered below these: "example.co.uk" is a site, "co.uk" isn't. */
const SECOND_LEVEL_LABELS = new Set(["ac", "co", "com", "gov", "net", "org", "edu"]);
const SCHEME = /^[a-z][a-z0-9+.-]*:\/\//i;

export const phraseKey = (words: readonly string[]) => PHRASE + words.join(" ");
export const hostKey = (host: string) => `host:${host}`;
/** The number of words in a key */
export const wordsInKey = (key: string) => (key.startsWith(PHRASE) ? key.split(" ").length : 1);
export const isPhraseKey = (key: string) => key.startsWith(PHRASE);
/** The words of a text, joined, for comparing names */
export const normalizedPhrase = (value: unknown) => wordsFromValue(value).join(" ");

/** The phrases of each text */
export function phrasesFromValue(value: Texts): string[] {
  return textsOf(value).flatMap((text) => phrasesOf(wordsFromValue(text)));
}

function phrasesOf(words: readonly string[]): string[] {
  const phrases: string[] = [];
  for (let length = 2; length <= MAX_PHRASE; length++) {
    for (let start = 0; start + length <= words.length; start++) {
      phrases.push(phraseKey(words.slice(start, start + length)));
    }
  }
  return phrases;
}

const textsOf = (value: Texts): readonly string[] => (typeof value === "string" ? [value] : (value ?? []));

/** The host of an address, even without a scheme; "" if there is none */
export function hostFromValue(value: unknown): string {
  const text = String(value ?? "").trim();
  if (!text) return "";
  const host = URL.parse(SCHEME.test(text) ? text : `https://${text}`)?.hostname ?? "";
  return host.toLowerCase().replace(/^www\./, "");
}

/** The host of an address and its parent domains */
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

/** Adds one profile to another; with -1, subtracts it. */
export function mergeEvidenceProfile(target: EvidenceProfile, source: ReadonlyEvidence, factor = 1): EvidenceProfile {
  for (const [key, weight] of source) {
    const sum = (target.get(key) ?? 0) + weight * factor;
    if (sum > 0) target.set(key, sum);
    else target.delete(key);
  }
  return target;
}

/** The evidence in a folder's name */
export function buildFolderNameProfile(name: string, weight = 8): EvidenceProfile {
  const profile: EvidenceProfile = new Map();
  addWords(profile, name, weight, true);
  return profile;
}

/** The evidence of a bookmark that is being created, including its selected location */
export function buildDraftProfile(draft: LocatedDraft = {}): EvidenceProfile {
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

/** The evidence that a stored bookmark adds to its folder */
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

/** How well a profile matches that of the draft, which comes first */
export function scoreProfiles(profile: ReadonlyEvidence, other: ReadonlyEvidence | undefined): number {
  if (!other) return 0;
  let score = 0;
  // The order doesn't matter for the result, so iterate over the smaller one.
  if (other.size < profile.size) {
    for (const [key, weight] of other) score += (profile.get(key) ?? 0) * Math.min(weight, MAX_WEIGHT);
  } else {
    for (const [key, weight] of profile) score += weight * Math.min(other.get(key) ?? 0, MAX_WEIGHT);
  }
  return score;
}
