/**
 * Merges two versions of a text that were written at the same time, with any number of changes in each. Notes and text
 * documents use this, so that nobody's edits are lost.
 */
import { isInWord, splitsWord } from "./text-changes.ts";

/** Encloses the id of a paragraph at its beginning. Unicode reserves this character for internal use. */
const MARK = "\uFDD0";
/** Follows the id of a paragraph that was deleted in one version while it was written in the other */
const NEW = "\n";
const MARKED = new RegExp(`${MARK}([^${MARK}]*)${MARK}`);

/** Divides a text into its marks, its words and single characters between them. */
function piecesOf(text: string): string[] {
  return text.split(MARKED).flatMap((part, index) => (index % 2 ? MARK + part + MARK : wordsOf(part)));
}

/** Divides a text after its first paragraph. */
function atFirstMark(text: string): [string, string] {
  const end = text.includes(MARK) ? text.indexOf(MARK) : text.length;
  return [text.slice(0, end), text.slice(end)];
}

function wordsOf(text: string): string[] {
  if (!text) return [];
  const pieces: string[] = [];
  let start = 0;
  for (let at = 1; at <= text.length; at++) {
    if (splitsWord(text, at)) continue;
    pieces.push(text.slice(start, at));
    start = at;
  }
  return pieces;
}

/** With more changed words than this, everything between the first and the last change counts as rewritten. */
const MAX_CHANGES = 1000;

/**
 * Finds the longest common subsequence of two lists of words with Myers' algorithm. Returns pairs of indices, one for
 * each list.
 */
function sameWords(a: readonly string[], b: readonly string[]): [number, number][] {
  let start = 0;
  while (start < a.length && start < b.length && a[start] === b[start]) start++;
  let [aEnd, bEnd] = [a.length, b.length];
  while (aEnd > start && bEnd > start && a[aEnd - 1] === b[bEnd - 1]) [aEnd, bEnd] = [aEnd - 1, bEnd - 1];
  const pairs = Array.from({ length: start }, (_, at): [number, number] => [at, at]);
  const last = Array.from({ length: a.length - aEnd }, (_, at): [number, number] => [aEnd + at, bEnd + at]);

  // How far each diagonal reaches in `a` with this many changes. On diagonal 1, the index in `b` is smaller by one.
  const middle = MAX_CHANGES + 1;
  const reach = new Int32Array(2 * middle + 1).fill(start);
  const steps: Int32Array[] = [];
  const comesFrom = (from: Int32Array, line: number, step: number) =>
    line === -step || (line !== step && from[middle + line - 1]! < from[middle + line + 1]!) ? line + 1 : line - 1;
  for (let step = 0; step <= MAX_CHANGES; step++) {
    steps.push(reach.slice());
    for (let line = -step; line <= step; line += 2) {
      const from = comesFrom(reach, line, step);
      let at = reach[middle + from]! + (from < line ? 1 : 0);
      while (at < aEnd && at - line < bEnd && a[at] === b[at - line]) at++;
      reach[middle + line] = at;
      if (at < aEnd || at - line < bEnd) continue;
      const found: [number, number][] = [];
      for (let back = step, to = line; back >= 0; back--) {
        const before = comesFrom(steps[back]!, to, back);
        const begin = steps[back]![middle + before]! + (before < to ? 1 : 0);
        while (at > begin) found.push([--at, at - to]);
        at = steps[back]![middle + before]!;
        to = before;
      }
      return [...pairs, ...found.reverse(), ...last];
    }
  }
  return [...pairs, ...last];
}

/**
 * Returns the index of each piece in a later version of the text, or -1 if it was deleted. Characters between two words
 * are matched from the second word backwards, then from the first one forwards.
 */
function placesIn(after: readonly string[], before: readonly string[]): number[] {
  const places = before.map(() => -1);
  const wordsOf = (pieces: readonly string[]) =>
    pieces.flatMap((piece, at) => (/[\p{L}\p{N}\p{Cs}]/u.test(piece) ? at : []));
  const [old, now] = [wordsOf(before), wordsOf(after)];
  const same = sameWords(
    old.map((at) => before[at]!),
    now.map((at) => after[at]!),
  );
  let [from, to] = [0, 0];
  for (const [one, other] of [
    ...same.map(([a, b]) => [old[a]!, now[b]!] as const),
    [before.length, after.length] as const,
  ]) {
    let [end, there] = [one, other];
    while (end > from && there > to && before[end - 1] === after[there - 1]) places[--end] = --there;
    while (from < end && to < there && before[from] === after[to]) places[from++] = to++;
    if (one < before.length) places[one] = other;
    [from, to] = [one + 1, other + 1];
  }
  return places;
}

/** Returns what a version has changed: which pieces are left, and what was added before each of them and at the end. */
function changesOf(before: readonly string[], text: string): { isLeft: boolean[]; added: string[] } {
  const pieces = piecesOf(text);
  const places = placesIn(pieces, before);
  const added = Array<string>(before.length + 1).fill("");
  let [from, gap] = [0, 0];
  places.forEach((place, index) => {
    if (place < 0) return;
    added[gap] = pieces.slice(from, place).join("");
    [from, gap] = [place + 1, index + 1];
  });
  added[gap] = pieces.slice(from).join("");
  return { isLeft: places.map((place) => place >= 0), added };
}

/** Whether a text starts with these words and continues them. */
function continues(text: string, words: string): boolean {
  return /\S/.test(words) && text.startsWith(words) && !splitsWord(text, words.length);
}

/**
 * Merges two versions of the text `before`. The result contains everything that was added in either version, theirs
 * first, and nothing that was deleted in either. `positions` are positions in our version, such as the caret's; returns
 * where they are in the merged text. `between` separates words that both have added in the same place, and `isRewritten`
 * says whether both have replaced the same words.
 */
export function mergeTextVersions(
  before: string,
  ours: string,
  theirs: string,
  positions: readonly number[] = [],
  between = "\n\n",
): { text: string; positions: number[]; isRewritten?: boolean } {
  const base = piecesOf(before);
  const [our, their] = [changesOf(base, ours), changesOf(base, theirs)];
  const moved = positions.map(() => 0);
  let text = "";
  let isRewritten = false;
  const put = (words: string, gap = " ") => {
    text += isInWord(text.at(-1)) && isInWord(words[0]) ? gap + words : words;
  };
  let passed = 0;
  /** Moves the positions within these words of our version. In the merged text, the words start at `start`. */
  const pass = (words: string, start: number) => {
    positions.forEach((position, index) => {
      const inside = position - passed;
      if (inside > 0 && inside <= words.length) moved[index] = Math.min(start + inside, text.length);
    });
    passed += words.length;
  };
  for (let index = 0; index <= base.length; index++) {
    const [added, theirsAdded] = [our.added[index]!, their.added[index]!];
    if (continues(theirsAdded, added)) {
      put(theirsAdded);
      pass(added, text.length - theirsAdded.length);
    } else {
      // First what belongs to this paragraph, then further ones.
      const [theirStart, theirRest] = continues(added, theirsAdded) ? ["", ""] : atFirstMark(theirsAdded);
      const [start, rest] = atFirstMark(added);
      put(theirStart);
      put(start, theirsAdded ? between : " ");
      pass(start, text.length - start.length);
      put(theirRest);
      put(rest);
      pass(rest, text.length - rest.length);
    }
    const piece = base[index];
    if (piece === undefined) break;
    if (added && theirsAdded && !our.isLeft[index] && !their.isLeft[index]) isRewritten = true;
    if (our.isLeft[index] && their.isLeft[index]) put(piece);
    if (our.isLeft[index]) pass(piece, text.length - (their.isLeft[index] ? piece.length : 0));
  }
  return { text, positions: moved, isRewritten };
}

/** A paragraph of a document or an item of a list */
export interface Paragraph {
  readonly id: string;
  readonly text: string;
}

/**
 * Merges consecutive paragraphs as one text, because their text moves when they are split or joined. Returns no
 * paragraphs if all of them were deleted, but not all of their text.
 */
export function mergeParagraphs(
  before: readonly Paragraph[],
  ours: readonly Paragraph[],
  theirs: readonly Paragraph[],
): { paragraphs: Paragraph[] | undefined; isRewritten: boolean } {
  // Deleting an empty paragraph doesn't affect what others have written in it since. So that paragraph counts as new.
  const wereEmpty = before.filter(({ text }) => !text.trim()).map(({ id }) => id);
  const deleted = new Set(wereEmpty.filter((id) => [ours, theirs].some((all) => !all.some((one) => one.id === id))));
  const markOf = ({ id, text }: Paragraph) => MARK + id + (deleted.has(id) && text.trim() ? NEW : "") + MARK;
  const [first, second, third] = [before, ours, theirs].map((paragraphs) =>
    paragraphs.map((paragraph) => markOf(paragraph) + paragraph.text.replaceAll(MARK, "")).join(""),
  ) as [string, string, string];
  const { isRewritten = false, text } = mergeTextVersions(first, second, third, [], " ");
  const [start, ...parts] = text.split(MARKED);
  const texts = new Map<string, string>();
  for (let index = 0; index < parts.length; index += 2) {
    const [id, text] = [parts[index]!.replace(NEW, ""), parts[index + 1]!];
    // Both may have added the same paragraph, for example by undoing its deletion.
    const other = texts.get(id);
    texts.set(id, other ? `${other} ${text}` : text);
  }
  const paragraphs = Array.from(texts, ([id, text]) => ({ id, text }));
  return { paragraphs: start?.trim() ? undefined : paragraphs, isRewritten };
}
