/**
 * Finds the change between two versions of a text, and where its words end. Used to divide text into rows again, to
 * merge it, and to keep carets at their word.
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
/** Includes symbols, surrogates and joiners, so that emoji are never split. */
const WORD = /[\p{L}\p{N}\p{M}\p{So}\p{Cs}\p{Cf}'’_]/u;

/** A word, or a single character between two. Characters outside the basic plane are part of words. */
const PIECE = new RegExp(`(?:[\\u{10000}-\\u{10FFFF}]|(?!${UNSPACED.source})${WORD.source})+|[^]`, "gu");

/** Divides a text into its words and single characters between them. */
export function piecesOf(text: string): string[] {
  return text.match(PIECE) ?? [];
}

/** Whether a character can be in the middle of a word */
export function isInWord(unit: string | undefined): boolean {
  return unit !== undefined && WORD.test(unit) && !UNSPACED.test(unit);
}

/** Whether splitting the text at this position would split a word */
export function splitsWord(text: string, at: number): boolean {
  return isInWord(text[at - 1]) && isInWord(text[at]);
}
