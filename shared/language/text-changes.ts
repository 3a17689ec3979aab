/**
 * Finds the change between two versions of a text, and merges two changes of the same text. Used to divide text into
 * rows again, to keep the words of everyone who writes in a paragraph, and to keep carets at their word.
 */

/** Returns how many characters two texts have in common at the start, and in the rest at the end. */
export function commonEnds(a: string, b: string): { start: number; end: number } {
  const shorter = Math.min(a.length, b.length);
  let start = 0;
  while (start < shorter && a.charCodeAt(start) === b.charCodeAt(start)) start++;
  let end = 0;
  while (end < shorter - start && a.charCodeAt(a.length - 1 - end) === b.charCodeAt(b.length - 1 - end)) end++;
  return { start, end };
}

/** Scripts without spaces between words */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}]/u;
/** Includes surrogates and joiners, so that emoji are never split. */
const WORD = /[\p{L}\p{N}\p{M}\p{Cs}\p{Cf}'’_]/u;

/** Whether a character can be in the middle of a word */
export function isInWord(unit: string | undefined): boolean {
  return unit !== undefined && WORD.test(unit) && !UNSPACED.test(unit);
}

/** Whether splitting the text at this position would split a word */
export function splitsWord(text: string, at: number): boolean {
  return isInWord(text[at - 1]) && isInWord(text[at]);
}

/** Joins two texts, with a space if two words would otherwise become one. */
function joinWords(first: string, second: string): string {
  const needsBlank = /\S/.test(first.slice(-1)) && !UNSPACED.test(first.slice(-1)) && isInWord(second[0]);
  return needsBlank ? `${first} ${second}` : first + second;
}

interface TextChange {
  start: number;
  end: number;
  /** The text that replaces this range */
  text: string;
}

/** Returns the range of whole words that contains all changes. */
function changeBetween(before: string, after: string): TextChange {
  let { end, start } = commonEnds(before, after);
  while (start && (splitsWord(before, start) || splitsWord(after, start))) start--;
  while (end && (splitsWord(before, before.length - end) || splitsWord(after, after.length - end))) end--;
  return { start, end: before.length - end, text: after.slice(start, after.length - end) };
}

/**
 * Applies the change from `before` to `after` to `target`, which is another change of `before`. Returns undefined if
 * both have changed the same words.
 */
export function applyTextChange(before: string, after: string, target: string): string | undefined {
  if (before === target || after === target) return after;
  if (before === after) return target;
  const ours = changeBetween(before, after);
  const theirs = changeBetween(before, target);
  const replace = (start: number, text: string, end: number) => before.slice(0, start) + text + before.slice(end);
  if (ours.start === theirs.start && ours.end === theirs.end) {
    // One text continues the other, for example because the answer to a save was lost.
    if (theirs.text.startsWith(ours.text)) return target;
    if (ours.text.startsWith(theirs.text)) return after;
    return ours.start === ours.end ? replace(ours.start, joinWords(theirs.text, ours.text), ours.end) : undefined;
  }
  const oursIsFirst = ours.start < theirs.start || (ours.start === theirs.start && ours.end < theirs.end);
  const [first, second] = oursIsFirst ? [ours, theirs] : [theirs, ours];
  if (first.end < second.start) {
    return replace(first.start, first.text + before.slice(first.end, second.start) + second.text, second.end);
  }
  const bothOnlyDelete = !first.text && !second.text;
  if (first.end > second.start && !bothOnlyDelete) return undefined;
  const end = Math.max(first.end, second.end);
  const text = joinWords(first.text, second.text);
  const kept = before.slice(0, first.start) + text;
  return splitsWord(kept + before.slice(end), kept.length) ? `${kept} ${before.slice(end)}` : kept + before.slice(end);
}

/** Returns the new position of a caret after others have changed the text around it. It stays at its word. */
export function moveCaret(before: string, after: string, offset: number): number {
  if (before === after) return offset;
  const { end, start } = commonEnds(before, after);
  const changeEnd = before.length - end;
  const isAtItsWord = offset === start && (isInWord(before[offset - 1]) || !isInWord(before[offset]));
  if (offset < start || isAtItsWord) return offset;
  if (offset >= changeEnd) return offset + after.length - before.length;
  return after.length - end;
}
