/**
 * Merges two versions of a text that were written at the same time, with any number of changes in each. Notes and text
 * documents use this, so that nobody's edits are lost.
 */
import { isInWord, piecesOf } from "./text-changes.ts";

/** With more changed words than this, everything between the first and the last change counts as rewritten. */
const MAX_CHANGES = 1000;

/**
 * Finds the longest common subsequence of two lists with Myers' algorithm. Returns pairs of indices, one for each list.
 */
function sameEntries(a: readonly string[], b: readonly string[]): [number, number][] {
  let start = 0;
  while (start < a.length && start < b.length && a[start] === b[start]) start++;
  let [aEnd, bEnd] = [a.length, b.length];
  while (aEnd > start && bEnd > start && a[aEnd - 1] === b[bEnd - 1]) [aEnd, bEnd] = [aEnd - 1, bEnd - 1];
  const pairs = Array.from({ length: start }, (_, at): [number, number] => [at, at]);
  const last = Array.from({ length: a.length - aEnd }, (_, at): [number, number] => [aEnd + at, bEnd + at]);
  // Comparing thousands of equal lines would otherwise take too long.
  if (start === aEnd || start === bEnd) return [...pairs, ...last];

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

/** Returns the indices of the pieces in each line. */
function piecesByLine(pieces: readonly string[]): number[][] {
  const lines: number[][] = [[]];
  for (const [at, piece] of pieces.entries()) {
    if (piece === "\n") lines.push([]);
    else lines.at(-1)!.push(at);
  }
  return lines;
}

/**
 * Returns the indices of pieces that are the same in both versions: all pieces of unchanged lines, and the same words
 * between these. Words alone could be mistaken for those in another line.
 */
function samePieces(before: readonly string[], after: readonly string[], counts: typeof isWord): [number, number][] {
  const [old, now] = [piecesByLine(before), piecesByLine(after)];
  const read = (pieces: readonly string[], places: readonly number[]) => places.map((at) => pieces[at]!);
  const sameLines = sameEntries(
    old.map((line) => read(before, line).join("")),
    now.map((line) => read(after, line).join("")),
  );
  let [from, to] = [0, 0];
  return [...sameLines, [old.length, now.length] as const].flatMap(([line, lineNow]) => {
    const changed = old
      .slice(from, line)
      .flat()
      .filter((at) => counts(before[at]!));
    const changedNow = now
      .slice(to, lineNow)
      .flat()
      .filter((at) => counts(after[at]!));
    [from, to] = [line + 1, lineNow + 1];
    return [
      ...sameEntries(read(before, changed), read(after, changedNow)).map(([a, b]) => [changed[a]!, changedNow[b]!]),
      ...(old[line] ?? []).map((at, index) => [at, now[lineNow]![index]!]),
    ] as [number, number][];
  });
}

/**
 * Returns the index of each piece in a later version of the text, or -1 if it was deleted. Of the characters between two
 * words, punctuation marks behind the first word belong to it, and the others to the second one.
 */
export function placesIn(after: readonly string[], before: readonly string[], counts = isWord): number[] {
  const places = before.map(() => -1);
  let [from, to] = [0, 0];
  for (const [one, other] of [...samePieces(before, after, counts), [before.length, after.length] as const]) {
    let [end, there] = [one, other];
    const matchFirst = (kind = /./s) => {
      while (from < end && to < there && before[from] === after[to] && kind.test(before[from]!)) places[from++] = to++;
    };
    // Punctuation marks behind a replaced word belong to that word.
    let start = end;
    while (start > from && !counts(before[start - 1]!)) start--;
    if (start > from) while (start < end && /\S/.test(before[start]!)) start++;

    matchFirst(/\S/);
    if (one < before.length) {
      while (end > Math.max(from, start) && there > to && before[end - 1] === after[there - 1]) places[--end] = --there;
    }
    matchFirst();
    const rest = before.slice(from, end);
    if (rest.length && !rest.some(counts)) {
      // Text was added in several places between the two words.
      for (const [a, b] of sameEntries(rest, after.slice(to, there))) places[from + a] = to + b;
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
  const putOurs = (words: string, gap?: string) => {
    put(words, gap);
    pass(words, text.length - words.length);
  };
  const isBreak = (at: number) => (base[at] ?? "\n") === "\n";
  for (let index = 0; index <= base.length; index++) {
    const [added, theirsAdded] = [our.added[index]!.join(""), their.added[index]!.join("")];
    if (isBreak(index - 1) && isBreak(index)) {
      // The line was empty, so each has begun a text of its own.
      put(theirsAdded);
      if (theirsAdded.trim() && added.trim()) put("\n\n");
      putOurs(added);
    } else if (added === theirsAdded && isWord(added) && !added.includes("\n")) {
      // Both have made the same correction. In new lines, two people may have begun with the same words.
      putOurs(added);
    } else if (added || theirsAdded) {
      // What continues the line comes before what's below it.
      const continuation = (words: string) => (isBreak(index) ? words.split("\n", 1)[0]! : words);
      const [line, theirLine] = [continuation(added), continuation(theirsAdded)];
      put(theirLine);
      putOurs(line, theirLine ? "\n\n" : " ");
      put(theirsAdded.slice(theirLine.length));
      putOurs(added.slice(line.length));
    }
    const piece = base[index];
    if (piece === undefined) break;
    const [isLeft, isTheirs] = [our.places[index]! >= 0, their.places[index]! >= 0];
    if (isLeft && isTheirs) put(piece);
    if (isLeft) pass(piece, text.length - (isTheirs ? piece.length : 0));
  }
  return { text, positions: moved };
}
