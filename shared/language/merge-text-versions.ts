/**
 * Makes one text of two that were written at the same time, wherever in it each has changed something: notes keep the words of all who
 * write there by it. `applyTextChange` does it for one change in one place, and says when two don't go together.
 */
import { isInWord, splitsWord } from "./text-changes.ts";

/** Cuts a text into its words and whatever stands between them, sign by sign. */
function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  let start = 0;
  for (let at = 1; at <= text.length; at++) {
    if (splitsWord(text, at)) continue;
    pieces.push(text.slice(start, at));
    start = at;
  }
  return pieces;
}

/** Whoever has changed more words between the first and the last one has written another text. */
const MAX_CHANGES = 1000;

/** Pairs of places at which two lists have the same words, in order and as many as possible, found as Myers does. */
function sameWords(a: readonly string[], b: readonly string[]): [number, number][] {
  let start = 0;
  while (start < a.length && start < b.length && a[start] === b[start]) start++;
  let [aEnd, bEnd] = [a.length, b.length];
  while (aEnd > start && bEnd > start && a[aEnd - 1] === b[bEnd - 1]) [aEnd, bEnd] = [aEnd - 1, bEnd - 1];
  const pairs = Array.from({ length: start }, (_, at): [number, number] => [at, at]);
  const last = Array.from({ length: a.length - aEnd }, (_, at): [number, number] => [aEnd + at, bEnd + at]);

  // How far in `a` each diagonal gets with so many changes: on diagonal 1, the place in `b` is one behind.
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

/** For each piece of a text its place in a later version, or -1. What stands between words belongs to the next one first. */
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

/** What a version has made of a text: which of its pieces are left, and what was put before each of them and at the end. */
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

/** Whether somebody has gone on from these words. */
function goesOn(text: string, words: string): boolean {
  return /\S/.test(words) && text.startsWith(words) && !splitsWord(text, words.length);
}

/**
 * One text of two that come from the same one: with all that was added in either, theirs first, and without what was deleted in either.
 * Answers as well where `places` in our text, such as those of a caret, are in the new one.
 */
export function mergeTextVersions(
  before: string,
  ours: string,
  theirs: string,
  places: readonly number[] = [],
): { text: string; places: number[] } {
  const base = piecesOf(before);
  const [our, their] = [changesOf(base, ours), changesOf(base, theirs)];
  const moved = places.map(() => 0);
  let text = "";
  const put = (words: string, gap = " ") => {
    text += isInWord(text.at(-1)) && isInWord(words[0]) ? gap + words : words;
  };
  let passed = 0;
  /** Passes words of ours. They stand in the new text from `start` on, unless others have deleted them. */
  const pass = (words: string, start: number) => {
    places.forEach((place, index) => {
      const inside = place - passed;
      if (inside > 0 && inside <= words.length) moved[index] = Math.min(start + inside, text.length);
    });
    passed += words.length;
  };
  for (let index = 0; index <= base.length; index++) {
    const [added, theirsAdded] = [our.added[index]!, their.added[index]!];
    if (goesOn(theirsAdded, added)) {
      put(theirsAdded);
      pass(added, text.length - theirsAdded.length);
    } else {
      if (!goesOn(added, theirsAdded)) put(theirsAdded);
      // Two have written in the same place, and none of them has begun with a blank.
      put(added, theirsAdded ? "\n\n" : " ");
      pass(added, text.length - added.length);
    }
    const piece = base[index];
    if (piece === undefined) break;
    if (our.isLeft[index] && their.isLeft[index]) put(piece);
    if (our.isLeft[index]) pass(piece, text.length - (their.isLeft[index] ? piece.length : 0));
  }
  return { text, places: moved };
}
