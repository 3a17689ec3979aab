/**
 * Merges two versions of a document that are based on the same earlier one. Each version is treated as one text, in which
 * every line begins with a mark. Splitting a paragraph only adds a mark, and joining it to the line above only removes
 * one, so that its words stay the same, whatever others change meanwhile.
 *
 * For example, one user splits the paragraph "one two" while another adds a word to it. With the marks in brackets:
 *
 *     before  [a] one two
 *     ours    [a] one [b] two
 *     theirs  [a] one two three
 *     merged  [a] one [b] two three
 */
import { addedPieces, isInWord, isWord, piecesOf, placesIn } from "../../../shared/language/index.ts";
import { documentOf, type Line, linesOf, runsOf, sameLines, textOf } from "./document-lines.ts";
import { type DocumentValue, sameDocumentValue, sameEntry } from "./document-value.ts";

/**
 * How to resolve conflicts: both sides have changed the same words, or one has deleted what the other has changed. For
 * "history", the others' version stays, because undo only applies to the user's own edits. For "merge", both versions
 * stay, but deletions win.
 */
export type MergePurpose = "history" | "merge";

/**
 * Marks consist of one of these and the id of the line, and count as words. No piece of a text looks like a mark, because
 * `piecesOf` divides texts after the first character, which Unicode reserves for internal use.
 */
const LINE = "\uFDD0line";
const LIST = "\uFDD0list";

function isMark(piece: string): boolean {
  return piece.startsWith(LINE) || piece.startsWith(LIST);
}

function markOf(line: Line): string {
  return ("style" in line ? LIST : LINE) + line.id;
}

/** Divides lines into marks, words and single characters between them. */
function toPieces(lines: readonly Line[]): string[] {
  return lines.flatMap((line) => [markOf(line), ...piecesOf(textOf(line))]);
}

/** A line of the merged text */
interface MergedLine {
  readonly mark: string;
  /** In pieces, because reading the end of a long text while adding to it takes too long */
  readonly text: string[];
  /** Left out if it has no text, because a side has deleted it */
  readonly mayGo: boolean;
}

/** What one side has changed */
interface Side {
  /** Which pieces of the earlier version it still has */
  readonly isLeft: boolean[];
  /** What it has added before each of these pieces, and at the end */
  readonly added: string[][];
  /** The marks of lines that it has deleted with their text */
  readonly deleted: Set<string>;
  /** The marks of lines that it has joined to the line above */
  readonly joined: Set<string>;
  /** While merging, the mark of its current line */
  line: string;
  /** While merging, the line that contains its last words in the merged text */
  place?: MergedLine;
}

function changesOf(base: readonly string[], lines: readonly Line[]): Side {
  const pieces = toPieces(lines);
  const places = placesIn(pieces, base, (piece) => isWord(piece) && !piece.startsWith(LIST));
  const starts = base.flatMap((piece, index) => (isMark(piece) ? index : []));
  const gone = starts.flatMap((start, line) => {
    const end = starts[line + 1] ?? base.length;
    const hasWords = base.slice(start, end).some((piece, index) => isWord(piece) && places[start + index]! >= 0);
    // Spaces and punctuation marks alone are only the same by chance.
    if (!hasWords) places.fill(-1, start, end);
    return places[start]! < 0 ? { mark: base[start]!, start, text: base.slice(start + 1, end).join(""), hasWords } : [];
  });
  const isLeft = places.map((place) => place >= 0);
  const added = addedPieces(pieces, places);
  const [deleted, joined] = [new Set<string>(), new Set<string>()];
  let [passed, first] = [0, 0];
  for (const { hasWords, mark, start, text } of gone) {
    for (; passed < start; passed++) if (isLeft[passed]) first = passed + 1;
    const instead = added[first]!;
    if (hasWords && !instead.some(isMark)) joined.add(mark);
    else if (!hasWords && !instead.some(isWord) && text.trim()) deleted.add(mark);
  }
  // New lines are below the words that were replaced.
  added.forEach((words, start) => {
    const mark = words.findIndex(isMark);
    if (mark < 0 || isLeft[start] !== false) return;
    const end = isLeft.indexOf(true, start);
    added[end < 0 ? base.length : end] = words.splice(mark);
  });
  return { isLeft, added, deleted, joined, line: "" };
}

/** Cancels our changes of words that the others have replaced as well. */
function keepRewritten(our: Side, their: Side): void {
  our.added.forEach((added, start) => {
    if (!added.some(isWord)) return;
    let end = start;
    while (our.isLeft[end] === false) end++;
    const isRewritten = (index: number) => !their.isLeft[index] && their.added[index]!.some(isWord);
    if (!our.isLeft.slice(start, end).some((_, index) => isRewritten(start + index))) return;
    added.length = 0;
    our.isLeft.fill(true, start, end);
  });
}

function mergeRun(
  [before, ours, theirs]: readonly (readonly Line[])[],
  known: readonly ReadonlyMap<string, Line>[],
  purpose: MergePurpose,
): readonly Line[] {
  if (sameLines(before!, ours!) || sameLines(ours!, theirs!)) return theirs!;
  if (sameLines(before!, theirs!)) return ours!;
  /** The line with its type, style or tick from whoever has changed them */
  const lineOf = (mark: string): Line => {
    const [old, own, other] = known.map((lines) => lines.get(mark));
    const isSame = old && own && sameEntry({ ...own, text: "" } as Line, { ...old, text: "" } as Line);
    return ((isSame && other) || own || other || old)!;
  };
  const base = toPieces(before!);
  const [our, their] = [changesOf(base, ours!), changesOf(base, theirs!)];
  if (purpose === "history") {
    our.deleted.clear();
    keepRewritten(our, their);
  }

  const merged: MergedLine[] = [];
  const closeLine = () => {
    const last = merged.at(-1);
    if (last?.mayGo && !last.text.some((words) => words.trim())) merged.pop();
  };
  const openLine = (mark: string, mayGo: boolean) => {
    closeLine();
    if (merged.at(-1)?.mark !== mark) merged.push({ mark, mayGo, text: [] });
  };
  const put = (words: string) => {
    const { text } = merged.at(-1)!;
    if (isInWord(text.at(-1)?.at(-1)) && isInWord(words[0])) text.push(" ");
    text.push(words);
  };
  /** Adds what a side has written, except for the first pieces if the other side has added the same. */
  const add = (side: Side, pieces: readonly string[], same = 0) => {
    pieces.forEach((piece, index) => {
      if (isMark(piece)) side.line = piece;
      if (index < same) return;
      if (isMark(piece)) openLine(piece, false);
      else put(piece);
    });
    if (pieces.length) side.place = merged.at(-1)!;
  };
  /**
   * Sorts what a side has added in one place: words of the same line, items of the same list, other lines, and words that
   * replace the next ones. Leaves out what it has written in a line that the other side has deleted.
   */
  const sortAdded = (side: Side, other: Side, index: number) => {
    const sorted: string[][] = [[], [], [], []];
    const isReplacing = side.isLeft[index] === false && !isMark(base[index]!);
    let kind = isReplacing ? 3 : 0;
    const added = side.added[index]!;
    const changed = [side.line];
    // Joining two lines may also join two words, and the other side may only have deleted the first one.
    const mayJoin = isReplacing && added.length > 0;
    for (let at = index; mayJoin && side.isLeft[at] === false; at++) if (isMark(base[at]!)) changed.push(base[at]!);
    if (changed.every((mark) => other.deleted.has(mark))) kind = -1;
    for (const piece of added) {
      if (isMark(piece)) kind = Math.max(kind, "list" in lineOf(piece) ? 1 : 2);
      sorted[kind]?.push(piece);
    }
    return sorted;
  };

  for (let index = 0; index <= base.length; index++) {
    const theirsAdded = sortAdded(their, our, index);
    sortAdded(our, their, index).forEach((added, kind) => {
      const others = theirsAdded[kind]!;
      // Both may have added the same words, for example by undoing that both had deleted them.
      const same = added.findIndex((piece, place) => piece !== others[place]);
      // A page that was closed while the user was typing may have kept its text only up to the middle of a word.
      const last = added.length - 1;
      const mayBeCut = same === last && added.slice(0, last).some(isWord) && !isMark(added[last]!);
      const isKnown = same < 0 || (mayBeCut && others[last]?.startsWith(added[last]!));
      const start = isKnown ? added.length : same === others.length ? same : 0;
      if (kind === 0 && !start && added.some(isWord) && others.some(isWord)) {
        // Both have written there. The others may still be writing, so the end of their text must stay at the end.
        add(our, added);
        // Japanese and similar scripts have no spaces between sentences.
        const next = others[0]!;
        if (next.trim() && (isInWord(next[0]) || !isWord(next))) put(" ");
        add(their, others);
      } else {
        add(their, others);
        add(our, added, start);
      }
    });
    const piece = base[index];
    if (piece === undefined) break;
    const left = [our, their].filter(({ isLeft }) => isLeft[index]);
    if (isMark(piece)) {
      closeLine();
      // If others have added a line in between, the text stays in its own.
      const joining = [our, their].filter(({ joined }) => joined.has(piece));
      const isJoined = joining.some(({ place }) => place === merged.at(-1));
      if (left.length === 2 || (piece.startsWith(LINE) && !isJoined)) {
        openLine(piece, left.length + joining.length < 2);
      }
      for (const side of left) side.line = piece;
    } else if (left.length === 2) put(piece);
    else continue;
    for (const side of left) side.place = merged.at(-1)!;
  }
  closeLine();
  return merged.map(({ mark, mayGo, text }) => {
    const line = lineOf(mark);
    if (!("text" in line)) return line;
    return { ...line, text: mayGo ? text.join("").trim() : text.join("") };
  });
}

/** Applies to `theirs` what we have changed since `before`. Only for "history", the result may have no sections. */
export function mergeVersions(
  before: DocumentValue,
  ours: DocumentValue,
  theirs: DocumentValue,
  purpose: MergePurpose,
): DocumentValue {
  if (sameDocumentValue(before, ours)) return theirs;
  if (sameDocumentValue(before, theirs)) return ours;
  const versions = [before, ours, theirs];
  // Most edits are close to each other, so the sections before and after them are the same objects.
  const shortest = Math.min(...versions.map(({ sections }) => sections.length));
  const isSame = (index: number) => versions.every(({ sections }) => sections.at(index) === before.sections.at(index));
  let start = 0;
  while (start < shortest && isSame(start)) start++;
  let end = 0;
  while (end < shortest - start && isSame(-1 - end)) end++;
  // Text can move to the section above.
  start = Math.max(0, start - 1);

  const lines = versions.map(({ sections, title }) =>
    linesOf({ title, sections: sections.slice(start, sections.length - end) }),
  );
  const known = lines.map((all) => new Map(all.map((line) => [markOf(line), line])));
  /** The bookmarks whose cards only `before` has, and those whose cards only `theirs` has */
  const [gone, , placed] = known.map((own) => {
    const isOwn = (mark: string) => known.every((all) => all === own || !all.has(mark));
    return new Set(Array.from(own, ([mark, line]) => "bookmarkId" in line && isOwn(mark) && line.bookmarkId));
  });
  // A moved card has a new id. So the old one must go, wherever the other side has it. If both have moved a card, it stays
  // where the others have put it.
  const isMoved = (line: Line) => {
    if (!("bookmarkId" in line)) return false;
    const [isOld, isOurs, isTheirs] = known.map((all) => all.has(markOf(line)));
    if (isOld) return !isOurs || !isTheirs;
    return !isTheirs && gone!.has(line.bookmarkId) && placed!.has(line.bookmarkId);
  };
  const runs = runsOf(lines.map((all) => all.filter((line) => !isMoved(line))));
  const merged = [...runs[2]!.keys()].flatMap((id) =>
    mergeRun(
      runs.map((found) => found.get(id)!),
      known,
      purpose,
    ),
  );
  const { sections, title } = documentOf(merged);
  const old = new Map([...ours.sections, ...theirs.sections].map((section) => [section.id, section]));
  const changed = sections.map((section) => {
    const same = old.get(section.id);
    return same && sameEntry(same, section) ? same : section;
  });
  const below = theirs.sections.slice(theirs.sections.length - end);
  const all = [...theirs.sections.slice(0, start), ...changed, ...below];
  // Each side may have deleted what the other has kept.
  return { title, sections: all.length || purpose === "history" ? all : theirs.sections };
}
