/** Suggests names for folders beside or inside a folder with a given name. */
import type { LocatedDraft } from "../types.ts";
import { knownCategories, knownName, strongestOf } from "./categories.ts";
import { buildDraftProfile, type ReadonlyEvidence, scoreProfiles } from "./evidence.ts";
import { inTextOrder } from "./score-folders.ts";
import type { FolderCategory, ScoredNewFolder } from "./types.ts";

/** From this score on, two topics are related. */
const RELATION_MINIMUM = 18;

export interface AssociationOptions {
  limit?: number;
  associationScore?: number;
  draftProfile?: ReadonlyEvidence;
  /** The names of existing folders, whose topics aren't suggested again */
  existingNames?: readonly string[];
}

/** The names of topics related to a folder's name. Those that also fit the bookmark come first. */
export function recommendAssociatedFolders(
  name: string,
  draft: LocatedDraft,
  categories: readonly FolderCategory[] = [],
  options: AssociationOptions = {},
): ScoredNewFolder[] {
  // The profile is built from the draft only if the caller passes none, so a caller with several
  // names can reuse one.
  const { associationScore = 48, draftProfile = buildDraftProfile(draft), limit = 3 } = options;
  const { fitting, named, words } = knownName(name, categories);
  if (!words.length || limit <= 0) return [];
  // Names are compared by their joined words, not their spelling. Including the folder's own name
  // also keeps the topic it is named after out of the results.
  const excluded = new Set([name, ...(options.existingNames ?? [])].map((text) => knownName(text, categories).phrase));
  const known = knownCategories(categories);
  // A single match is enough to exclude a topic, whether it is its label, an alias or a
  // translation.
  const isFree = (place: number) => !known[place]!.names.some(({ phrase }) => excluded.has(phrase));
  const suggestion = (place: number, score: number, matchedWords: readonly string[]): ScoredNewFolder => {
    const { aliases, id, label } = known[place]!.category;
    return { id, label, aliases, score, matchedWords };
  };

  // If the name is exactly that of a topic, relatives are found by comparing evidence; otherwise
  // the words of the names must do.
  if (named.length) {
    const relatives = strongestOf(named.map((place) => known[place]!.profile));
    return [...known.entries()]
      .flatMap(([place, { profile }]) => {
        const relation = scoreProfiles(relatives, profile);
        if (relation < RELATION_MINIMUM || !isFree(place)) return [];
        // The bookmark adds at most four times the relation, so it can't lift a barely related
        // topic without bound: a relation of 20 and a draft score of 100 give 40 + 80 = 120.
        return [suggestion(place, 2 * relation + Math.min(scoreProfiles(draftProfile, profile), 4 * relation), words)];
      })
      .sort((one, other) => other.score - one.score || inTextOrder(one.label, other.label))
      .slice(0, limit);
  }

  return [...known.entries()]
    .flatMap(([place, { names, profile }]) => {
      const match = bestNameMatch(names, words, draftProfile);
      // Topics with a text containing all meaningful words of the name rank before those that
      // merely share a word with it.
      const tier = fitting.includes(place) ? 2 : 1;
      if ((tier === 1 && match === 0) || !isFree(place)) return [];
      const score = Math.max(associationScore, scoreProfiles(draftProfile, profile));
      const matchedWords = match ? [...new Set(words)] : words;
      // The match is zeroed in the upper tier, so its topics are ordered by score and then by
      // label.
      return [{ tier, match: tier === 1 ? match : 0, found: suggestion(place, score, matchedWords) }];
    })
    .sort(
      (one, other) =>
        other.tier - one.tier ||
        other.match - one.match ||
        other.found.score - one.found.score ||
        inTextOrder(one.found.label, other.found.label),
    )
    .slice(0, limit)
    .map(({ found }) => found);
}

/** How similar a folder's name is to the names of a topic; 0 without a common word. The first words count most. */
function bestNameMatch(
  names: readonly { words: readonly string[] }[],
  nameWords: readonly string[],
  draftProfile: ReadonlyEvidence,
): number {
  const words = [...new Set(nameWords)];
  // The sum of all position weights, for example 3 + 2 + 1 = 6 for three words.
  const full = (words.length * (words.length + 1)) / 2;
  let best = 0;
  for (const [candidate, { words: own }] of names.entries()) {
    const places = [...words.keys()].filter((place) => own.includes(words[place]!));
    if (!places.length) continue;
    const position = places.reduce((sum, place) => sum + words.length - place, 0);
    const others = own.filter((word) => !words.includes(word));
    // Words that only the topic has count if the draft contains them, up to 160 points each.
    const extra = others.reduce((sum, word) => sum + 20 * Math.min(draftProfile.get(word) ?? 0, 8), 0);
    // For the words "small garden ideas" and a label with the words "garden design", where
    // "design" weighs 3 in the draft: 300 + 33 for the second of three positions + 60 = 393.
    const score =
      (candidate ? 200 : 300) +
      (places.length === words.length ? 100 : 0) +
      Math.round((100 * position) / full) +
      (own[0] === words[0] ? 20 : 0) +
      extra -
      Math.max(0, own.length - words.length);
    best = Math.max(best, score);
  }
  return best;
}
