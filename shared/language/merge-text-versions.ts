/**
 * Merges two versions of a text that were written at the same time, with any number of changes in each. Notes and text
 * documents use this, so that nobody's edits are lost.
 */
import { isInWord, piecesOf, splitsWord } from "./text-changes.ts";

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

/** Whether a piece contains a letter, a digit or an emoji */
export function isWord(piece: string): boolean {
  return /[\p{L}\p{N}\p{So}]/u.test(piece);
}

/**
 * Returns the index of each piece in a later version of the text, or -1 if it was deleted. Of the characters between two
 * words, punctuation marks belong to the first word, and spaces to the second one.
 */
export function placesIn(after: readonly string[], before: readonly string[], counts = isWord): number[] {
  const places = before.map(() => -1);
  const wordsOf = (pieces: readonly string[]) => pieces.flatMap((piece, at) => (counts(piece) ? at : []));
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
    const matchFirst = (kind = /./s) => {
      while (from < end && to < there && before[from] === after[to] && kind.test(before[from]!)) places[from++] = to++;
    };
    const matchLast = (kind = /./s) => {
      while (end > from && there > to && before[end - 1] === after[there - 1] && kind.test(before[end - 1]!)) {
        places[--end] = --there;
      }
    };
    matchFirst(/\S/);
    if (one < before.length) matchLast(/\s/);
    matchFirst();
    // Characters beside replaced words belong to these.
    const isReplaced = [before.slice(from, end), after.slice(to, there)].every((left) => left.some(counts));
    if (!isReplaced) matchLast();
    // Text may have been added on both sides of a line break.
    for (; !isReplaced && from < end && before[from] === "\n" && to < there; to++) {
      if (after[to] === "\n") places[from++] = to;
    }
    if (one < before.length) places[one] = other;
    [from, to] = [one + 1, other + 1];
  }
  return places;
}

/** Returns what a later version has added before each piece and at the end. */
export function addedPieces(after: readonly string[], places: readonly number[]): string[][] {
  const added: string[][] = [...places, 0].map(() => []);
  let [from, gap] = [0, 0];
  places.forEach((place, index) => {
    if (place < 0) return;
    added[gap] = after.slice(from, place);
    [from, gap] = [place + 1, index + 1];
  });
  added[gap] = after.slice(from);
  return added;
}

/** Whether a text starts with these words and continues them. */
function continues(text: string, words: string): boolean {
  return /\S/.test(words) && text.startsWith(words) && !splitsWord(text, words.length);
}

/**
 * Merges two versions of the text `before`. The result contains everything that was added in either version, theirs
 * first, and nothing that was deleted in either. `positions` are positions in our version, such as the caret's; returns
 * where they are in the merged text.
 */
export function mergeTextVersions(
  before: string,
  ours: string,
  theirs: string,
  positions: readonly number[] = [],
): { text: string; positions: number[] } {
  const base = piecesOf(before);
  const changesOf = (version: string) => {
    const pieces = piecesOf(version);
    const places = placesIn(pieces, base);
    return { places, added: addedPieces(pieces, places) };
  };
  const [our, their] = [changesOf(ours), changesOf(theirs)];
  const moved = positions.map(() => 0);
  let text = "";
  // Reading the end of a long text while adding to it takes too long.
  let last: string | undefined;
  const put = (words: string, gap = " ") => {
    text += isInWord(last) && isInWord(words[0]) ? gap + words : words;
    last = words.at(-1) ?? last;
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
    let [added, theirsAdded] = [our.added[index]!.join(""), their.added[index]!.join("")];
    if (theirsAdded.startsWith("\n")) {
      // They have written below our line, so what continues it comes first.
      const line = added.split("\n", 1)[0]!;
      put(line);
      pass(line, text.length - line.length);
      added = added.slice(line.length);
    }
    if (continues(theirsAdded, added)) {
      put(theirsAdded);
      pass(added, text.length - theirsAdded.length);
    } else {
      const areParagraphs = !last?.trim() && /\S$/.test(theirsAdded) && /^\S/.test(added);
      if (!continues(added, theirsAdded)) put(areParagraphs ? `${theirsAdded}\n\n` : theirsAdded);
      put(added, theirsAdded ? "\n\n" : " ");
      pass(added, text.length - added.length);
    }
    const piece = base[index];
    if (piece === undefined) break;
    const [isLeft, isTheirs] = [our.places[index]! >= 0, their.places[index]! >= 0];
    if (isLeft && isTheirs) put(piece);
    if (isLeft) pass(piece, text.length - (isTheirs ? piece.length : 0));
  }
  return { text, positions: moved };
}
