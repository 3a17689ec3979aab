/**
 * Finds the change between two versions of a text. Used to divide text into rows again, and to keep carets at their word.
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
