/**
 * Creates names for folders from a bookmark's own words: for "Kitchen Design", a folder "Kitchen Ideas" may be useful.
 */
import type { StackMap } from "../../../shared/bookmarks/index.ts";
import type { LocatedDraft } from "../types.ts";
import { normalizedPhrase } from "./evidence.ts";
import { buildFolderLocations } from "./folder-locations.ts";
import type { FolderContext, FolderWildcardAssociation, ScoredNewFolder } from "./types.ts";
import { singularizeWord, withoutAccents } from "./words.ts";

/**
 * The placeholder in a pattern. It has to occur exactly once, or the pattern is ignored.
 */
const MARK = "(*)";
const WORD = /[\p{L}\p{N}]+/gu;
/**
 * Finds either choices in brackets or a single word: "[home|garden] (*)" has one position with two
 * choices before the placeholder.
 */
const SLOT = /\[([^[\]]+)\]|([\p{L}\p{N}]+)/gu;

/** Words without meaning, which aren't used before or after a pattern's word */
const NEVER_TAKEN = new Set(
  [
    "advanced beginner complete new online program report solution system top",
    "a and best for free how in my of the to with your",
  ].flatMap((words) => words.split(" ")),
);

/** A word of a text, as written and in normalized form */
interface Token {
  readonly display: string;
  readonly normalized: string;
}

/** The words allowed at each position beside the placeholder */
type Slots = readonly (readonly string[])[];

interface Pattern {
  readonly before: Slots;
  readonly after: Slots;
}

/**
 * Keeps the written form for display beside the form for comparison, which is lowercase, without
 * accents and singular.
 */
function tokensOf(text: string): Token[] {
  return (text.match(WORD) ?? []).map((display) => ({
    display,
    normalized: singularizeWord(withoutAccents(display.toLowerCase())),
  }));
}

/**
 * Choices that aren't exactly one word are dropped, since a position is compared with one token. A
 * position without any choice left is removed.
 */
function slotsOf(text: string): Slots {
  return [...text.matchAll(SLOT)]
    .map(([, choice, word = ""]) =>
      (choice?.split("|") ?? [word])
        .map(tokensOf)
        .filter(({ length }) => length === 1)
        .map(([token]) => token!.normalized),
    )
    .filter(({ length }) => length);
}

/**
 * Null is stored for an unusable pattern, so undefined is the sign that a pattern hasn't been
 * parsed yet.
 */
const patterns = new WeakMap<FolderWildcardAssociation, Pattern | null>();

function patternOf(association: FolderWildcardAssociation): Pattern | null {
  const existing = patterns.get(association);
  if (existing !== undefined) return existing;
  const sides = association.pattern.split(MARK);
  const pattern = sides.length === 2 ? { before: slotsOf(sides[0]!), after: slotsOf(sides[1]!) } : null;
  patterns.set(association, pattern);
  return pattern;
}

/**
 * Without slots the result is true, so a side of the pattern that has no words sets no condition.
 */
const matchesAt = (tokens: readonly Token[], start: number, slots: Slots) =>
  slots.every((words, index) => words.includes(tokens[start + index]?.normalized ?? ""));

/**
 * Words that already contain a capital stay as they are: "kitchen" becomes "Kitchen", but "iPhone"
 * isn't changed.
 */
function capitalized(display: string): string {
  return display === display.toLowerCase() ? display.charAt(0).toUpperCase() + display.slice(1) : display;
}

/**
 * Each text is searched separately, so a match can't begin in the tags and end in the title.
 */
function findWildcardCaptures(
  texts: readonly (readonly Token[])[],
  { after, before }: Pattern,
  skipped: ReadonlySet<string>,
): string[] {
  const captures = new Map<string, string>();
  for (const tokens of texts) {
    const isOpen = (place: number) => tokens[place] !== undefined && !skipped.has(tokens[place].normalized);
    // Starts where there is room for the words before the placeholder.
    for (let place = before.length; place < tokens.length; place++) {
      if (!isOpen(place)) continue;
      if (!matchesAt(tokens, place - before.length, before) || !matchesAt(tokens, place + 1, after)) continue;
      // On a side where the pattern has no words, one neighbor is included if it isn't skipped.
      // For "(*) design" and the text "modern kitchen design", the match is at "kitchen", and
      // "modern" is added: "Modern Kitchen".
      const start = !before.length && isOpen(place - 1) ? place - 1 : place;
      const end = !after.length && isOpen(place + 1) ? place + 1 : place;
      const capture = tokens
        .slice(start, end + 1)
        .map(({ display }) => capitalized(display))
        .join(" ");
      // The first spelling is kept when the same words occur again in other case.
      const key = capture.toLocaleLowerCase();
      if (!captures.has(key)) captures.set(key, capture);
    }
  }
  return [...captures.values()];
}

/** The names that the patterns create from a bookmark's tags, title and description */
export function recommendWildcardFolders(
  draft: LocatedDraft,
  tree: StackMap = {},
  associations: readonly FolderWildcardAssociation[] = [],
  options: { limit?: number; context?: Pick<FolderContext, "locations"> | undefined; rootLabel?: string } = {},
): ScoredNewFolder[] {
  const { limit = 3, rootLabel = "Home" } = options;
  if (limit <= 0) return [];
  const locations = options.context?.locations ?? buildFolderLocations(tree, rootLabel);
  // Holds the names of existing folders and, later, those created here, so two patterns can't
  // suggest the same name.
  const taken = new Set(locations.filter(({ id }) => id).map(({ name }) => normalizedPhrase(name)));
  // The words of all patterns are skipped, not just those of the current one. Otherwise, a word
  // that belongs to one pattern could become the topic of another.
  const skipped = new Set([
    ...NEVER_TAKEN,
    ...associations.flatMap((each) => {
      const { after = [], before = [] } = patternOf(each) ?? {};
      return [...before, ...after].flat();
    }),
  ]);
  // The order matters because of the limit: for each pattern, matches in the tags come before
  // those in the title and description.
  const texts = [draft.tags, draft.title, draft.description].map((text) => tokensOf(String(text ?? "")));

  const folders: ScoredNewFolder[] = [];
  for (const association of associations) {
    const pattern = patternOf(association);
    if (!pattern) continue;
    for (const capture of findWildcardCaptures(texts, pattern, skipped)) {
      // All templates are tried for one capture before the next capture, so with a small limit the
      // names may all be about the same words.
      for (const [templateIndex, template] of association.suggestions.entries()) {
        // The template "$1 Ideas" and the capture "Kitchen" give "Kitchen Ideas".
        const label = template.replaceAll("$1", () => capture).trim();
        const name = normalizedPhrase(label);
        if (!name || taken.has(name)) continue;
        taken.add(name);
        folders.push({
          id: `wildcard-${association.id || "category"}-${name.replace(/\s+/g, "-")}`,
          label,
          aliases: [],
          score: 0,
          matchedWords: [capture.toLocaleLowerCase()],
          wildcard: true,
          wildcardId: association.id,
          templateIndex,
          capture,
        });
        // The list grows by one name at a time and the limit is above 0 here, so a whole-number
        // limit is met exactly.
        if (folders.length === limit) return folders;
      }
    }
  }
  return folders;
}
