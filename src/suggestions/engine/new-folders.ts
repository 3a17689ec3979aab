/** Suggests names for new folders from the topics of the catalog. */
import type { StackMap } from "../../../shared/bookmarks/index.ts";
import type { LocatedDraft } from "../types.ts";
import {
  buildCategoryIndex,
  type CategoryIndex,
  domainKeys,
  type KnownCategory,
  knownCategories,
  knownName,
  wholeItemKeys,
} from "./categories.ts";
import { buildDraftProfile, isPhraseKey, type ReadonlyEvidence, scoreProfiles, wordsInKey } from "./evidence.ts";
import { buildFolderRecommendationContext } from "./folder-profiles.ts";
import { GENERIC_CATEGORY_WORDS } from "./generic-words.ts";
import { inTextOrder } from "./score-folders.ts";
import type { FolderCategory, FolderContext, FolderWildcardAssociation, ScoredNewFolder } from "./types.ts";
import { recommendWildcardFolders } from "./wildcard-folders.ts";
import { wordsFromValue } from "./words.ts";

/** How many of the draft's strongest keys are used to find topics */
const WORD_KEYS = 8;
/**
 * Phrases have their own quota, so they can't displace single words, however strong they are.
 */
const PHRASE_KEYS = 4;
/** If an existing folder has at least this score, no new one is suggested. */
const STRONG_EXISTING_SCORE = 60;
/**
 * The minimum for topics found through title, tags and other draft evidence. Topics from page
 * words are scored on another scale and have their own minimum.
 */
const MINIMUM_CATEGORY_SCORE = 48;
/**
 * Repeated words count too, because the list is cut before duplicates are removed.
 */
const MAX_PAGE_WORDS = 500;

export interface CurationOptions {
  draftProfile?: ReadonlyEvidence;
  candidateLimit?: number;
}

export interface NewFolderOptions extends CurationOptions {
  strongExistingScore?: number;
  /**
   * The share of the best score that a name needs to stay. With 60 and a best score of 80, a score
   * of 48 stays and 47 is dropped.
   */
  relativeScorePercent?: number;
  limit?: number;
  context?: FolderContext | undefined;
  rootLabel?: string;
  categoryIndex?: CategoryIndex | undefined;
  wildcardCategories?: readonly FolderWildcardAssociation[];
  minimumWordcloudScore?: number;
}

/** The topics for a draft's strongest evidence, best match first */
export function curateFolderCategories(
  draft: LocatedDraft,
  categories: readonly FolderCategory[] = [],
  categoryIndex: CategoryIndex = buildCategoryIndex(categories),
  { candidateLimit = 12, draftProfile = buildDraftProfile(draft) }: CurationOptions = {},
): FolderCategory[] {
  // Of the many equally strong words of a long title, those that have a topic come first.
  const hasTopic = (key: string) => Number(categoryIndex.has(key));
  // Sorts by weight, then by whether a topic exists for the key, then by text, so that equal
  // weights give a stable choice.
  const keys = [...draftProfile]
    .sort(
      ([oneKey, one], [otherKey, other]) =>
        other - one || hasTopic(otherKey) - hasTopic(oneKey) || inTextOrder(oneKey, otherKey),
    )
    .map(([key]) => key);
  const leading = [
    ...keys.filter((key) => !isPhraseKey(key)).slice(0, WORD_KEYS),
    ...keys.filter(isPhraseKey).slice(0, PHRASE_KEYS),
  ];
  const totals = new Map<FolderCategory, number>();
  for (const key of leading) {
    // The index holds positions in `categories`, so it has to be built from the same list in the
    // same order.
    const places = categoryIndex.get(key) ?? [];
    // Keys that occur in fewer topics count more.
    const factor = Math.max(1, 5 - Math.min(places.length - 1, 4));
    // A key with one place has the factor 5, with three places 3, and with five or more 1. A key
    // of weight 8 therefore adds 40 to its only topic, but just 8 to each of six topics.
    for (const place of places) {
      const category = categories[place]!;
      totals.set(category, (totals.get(category) ?? 0) + draftProfile.get(key)! * factor);
    }
  }
  return [...totals]
    .sort(([one, oneTotal], [other, otherTotal]) => otherTotal - oneTotal || inTextOrder(one.id, other.id))
    .slice(0, candidateLimit)
    .map(([category]) => category);
}

/**
 * One matching name is enough, so a folder that uses another name of the topic also rules it out.
 */
const isTaken = ({ names }: KnownCategory, taken: ReadonlySet<string>) => names.some(({ phrase }) => taken.has(phrase));

/** Names for a bookmark's folder, best match first; none if an existing folder matches well */
export function recommendNewFolders(
  draft: LocatedDraft,
  tree: StackMap = {},
  categories: readonly FolderCategory[] = [],
  options: NewFolderOptions = {},
): ScoredNewFolder[] {
  const { limit = 3, relativeScorePercent = 60, rootLabel, strongExistingScore = STRONG_EXISTING_SCORE } = options;
  const draftProfile = options.draftProfile ?? buildDraftProfile(draft);
  // Without evidence there is nothing to compare, so the work of preparing the folders is avoided.
  if (!draftProfile.size) return [];
  const context = options.context ?? buildFolderRecommendationContext(tree, rootLabel);
  // One strong folder ends the whole search, including the patterns and the page words further
  // down.
  for (const score of context.historyScores(draftProfile).values()) if (score >= strongExistingScore) return [];
  // Entries without an id are left out, so the name of the root doesn't block a topic.
  const taken = new Set(context.locations.filter(({ id }) => id).map(({ name }) => knownName(name, categories).phrase));
  // The key is the category object, not its id. The lookup below relies on
  // `curateFolderCategories` returning elements of this same list.
  const known = new Map(knownCategories(categories).map((each) => [each.category, each]));
  // The order from `curateFolderCategories` just limits the candidates. Here they are scored again
  // with their full profiles, and that score decides.
  const curated = curateFolderCategories(draft, categories, options.categoryIndex, { ...options, draftProfile })
    .map((category) => known.get(category)!)
    .filter((category) => !isTaken(category, taken))
    .map((category) => judge(category, draftProfile))
    .filter(isConvincing)
    .sort(
      (one, other) =>
        other.score - one.score ||
        other.directEvidenceScore - one.directEvidenceScore ||
        other.primarySpecificity - one.primarySpecificity ||
        inTextOrder(one.label, other.label),
    );
  // Weak names are dropped relative to the best one, so a single clear match isn't followed by
  // doubtful ones merely to fill the limit.
  const best = curated[0]?.score ?? 0;
  let folders: ScoredNewFolder[] = curated
    .filter(({ score }) => score * 100 >= best * relativeScorePercent)
    .slice(0, Math.max(0, limit));
  // Names made from patterns have the score 0 and can't be ranked against topics, so they are
  // tried when no topic is left.
  if (!folders.length) {
    folders = recommendWildcardFolders(draft, tree, options.wildcardCategories, { ...options, context, limit });
  }
  // With a limit of 0 or less there is no room, and the search in the page words is skipped.
  const room = limit - folders.length;
  if (room <= 0) return folders;
  // Topics that were already found are excluded, because the page words may well point to them
  // again.
  const found = new Set(folders.map(({ id }) => id));
  const others = knownCategories(categories).filter(
    (category) => !found.has(category.category.id) && !isTaken(category, taken),
  );
  // These are appended without sorting the whole list again: their scores are sums of word weights
  // and can't be compared with the scores before them.
  return [...folders, ...wordcloudCategories(draft, others, { ...options, limit: room })];
}

interface JudgedCategory extends ScoredNewFolder {
  /**
   * The highest weight in the draft among the matching keys, or 0 without a match
   */
  readonly strongestDraftWord: number;
  /**
   * The part of the match that comes from names, signals and hosts, without the other words of the
   * topic
   */
  readonly directEvidenceScore: number;
  /** The draft contains one of its names. */
  readonly primaryMatch: boolean;
  /** The draft contains one of its signals or hosts. */
  readonly distinctiveMatch: boolean;
  /**
   * The number of words in the longest matching name. It breaks ties, so a match of "meal planner"
   * comes before one of "meal".
   */
  readonly primarySpecificity: number;
}

/**
 * Compares a topic with the draft and keeps the separate facts that `isConvincing` and the sorting
 * need, because the total score doesn't show where a match came from.
 */
function judge({ category, profile }: KnownCategory, draftProfile: ReadonlyEvidence): JudgedCategory {
  const { aliases, id, label, signals } = category;
  const matched = [...draftProfile.keys()].filter((key) => profile.has(key));
  const nameKeys = wholeItemKeys([label, ...aliases]);
  const signalKeys = new Set([...wholeItemKeys(signals), ...domainKeys(category)]);
  // Generic words still count for the score and for `matchedWords`, but a match of "note" alone
  // proves neither a name nor a signal.
  const tells = (keys: ReadonlySet<string>) => matched.some((key) => keys.has(key) && !GENERIC_CATEGORY_WORDS.has(key));
  // A key that is both a name and a signal is counted once. Each adds the product of its two
  // weights, for example 8 in the draft times 5 in the topic, so 40.
  const direct = matched.filter((key) => nameKeys.has(key) || signalKeys.has(key));
  return {
    id,
    label,
    aliases,
    score: scoreProfiles(draftProfile, profile),
    matchedWords: matched,
    strongestDraftWord: Math.max(0, ...matched.map((key) => draftProfile.get(key)!)),
    directEvidenceScore: direct.reduce((sum, key) => sum + draftProfile.get(key)! * profile.get(key)!, 0),
    primaryMatch: tells(nameKeys),
    distinctiveMatch: tells(signalKeys),
    primarySpecificity: Math.max(0, ...matched.filter((key) => nameKeys.has(key)).map(wordsInKey)),
  };
}

/**
 * Two matching keys are enough if the stronger has a weight of at least 3. A single one has to be
 * a name or signal that isn't generic, with a weight of at least 8: 8 passes, 7 fails. Either way,
 * the score has to reach the minimum.
 */
function isConvincing(category: JudgedCategory): boolean {
  const { distinctiveMatch, matchedWords, primaryMatch, score, strongestDraftWord } = category;
  const isProven = matchedWords.length >= 2 || ((primaryMatch || distinctiveMatch) && strongestDraftWord >= 8);
  return strongestDraftWord >= 3 && isProven && score >= MINIMUM_CATEGORY_SCORE;
}

interface PageWordProfile {
  readonly weights: ReadonlyMap<string, number>;
  /** Words that count as more than a hint */
  readonly directWords: ReadonlySet<string>;
}

/**
 * Filled on first use and kept as long as the category object exists. Changes to a category's
 * texts after that have no effect here.
 */
const pageWordProfiles = new WeakMap<FolderCategory, PageWordProfile>();

function pageWordProfile(category: FolderCategory): PageWordProfile {
  const existing = pageWordProfiles.get(category);
  if (existing) return existing;
  const weights = new Map<string, number>();
  const directWords = new Set<string>();
  // A word keeps its highest weight: if it is in the label and in a term, it has 8, not 11. The
  // callback gets all words of a text, including generic ones, to decide whether each is direct.
  const raise = (texts: readonly string[], weight: number, isDirect: (words: readonly string[]) => boolean) => {
    for (const words of texts.map(wordsFromValue)) {
      for (const word of words) {
        if (GENERIC_CATEGORY_WORDS.has(word)) continue;
        weights.set(word, Math.max(weights.get(word) ?? 0, weight));
        if (isDirect(words)) directWords.add(word);
      }
    }
  };
  raise([category.label], 8, () => true);
  raise(category.aliases, 7, () => true);
  // Just one word of a longer signal may occur on a page by chance, so it gets the weight but
  // doesn't count as direct.
  raise(category.signals, 6, ({ length }) => length === 1);
  raise(category.terms, 3, () => false);
  const profile = { weights, directWords };
  pageWordProfiles.set(category, profile);
  return profile;
}

/** Topics from the frequent words of a page, for when title and tags match none */
function wordcloudCategories(
  { pageWords }: LocatedDraft,
  categories: readonly KnownCategory[],
  { limit = 3, minimumWordcloudScore = 12, relativeScorePercent = 60 }: NewFolderOptions,
): ScoredNewFolder[] {
  const words = [...new Set(wordsFromValue(pageWords).slice(0, MAX_PAGE_WORDS))];
  if (words.length < 3) return [];
  const found = categories.flatMap(({ category }) => {
    const { directWords, weights } = pageWordProfile(category);
    const matchedWords = words.filter((word) => weights.has(word));
    const direct = matchedWords.filter((word) => directWords.has(word));
    // Three words are needed, one of them direct, so a page that merely shares loose terms with a
    // topic doesn't suggest it.
    if (matchedWords.length < 3 || !direct.length) return [];
    const sum = (some: readonly string[]) => some.reduce((total, word) => total + weights.get(word)!, 0);
    const { aliases, id, label } = category;
    // The lowest possible sum here is 6 + 3 + 3 = 12, from a direct signal and two terms. That is
    // the default minimum, so it takes a higher one to reject more topics.
    const score = sum(matchedWords);
    return score < minimumWordcloudScore
      ? []
      : [{ id, label, aliases, score, matchedWords, directEvidenceScore: sum(direct) }];
  });
  // For equal scores, more direct evidence wins, then more matching words, then the text order.
  found.sort(
    (one, other) =>
      other.score - one.score ||
      other.directEvidenceScore - one.directEvidenceScore ||
      other.matchedWords.length - one.matchedWords.length ||
      inTextOrder(one.label, other.label),
  );
  const best = found[0]?.score ?? 0;
  return found.filter(({ score }) => score * 100 >= best * relativeScorePercent).slice(0, limit);
}
