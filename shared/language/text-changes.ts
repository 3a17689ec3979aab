/**
 * What happened to a text, and how two changes of one text become one. Rows are cut again by it, people who write in the same
 * paragraph keep their words by it, and carets stay at theirs.
 */

/** How many letters two texts share at their start, and then at their end. */
export function commonEnds(a: string, b: string): { start: number; end: number } {
  const shorter = Math.min(a.length, b.length);
  let start = 0;
  while (start < shorter && a.charCodeAt(start) === b.charCodeAt(start)) start++;
  let end = 0;
  while (end < shorter - start && a.charCodeAt(a.length - 1 - end) === b.charCodeAt(b.length - 1 - end)) end++;
  return { start, end };
}

/** Scripts without blanks between words. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}]/u;
/** Halves of pairs and joiners belong to it, so no emoji is ever taken apart. */
const WORD = /[\p{L}\p{N}\p{M}\p{Cs}\p{Cf}'’_]/u;

/** Whether a letter belongs to a word that goes on to both sides. */
export function isInWord(unit: string | undefined): boolean {
  return unit !== undefined && WORD.test(unit) && !UNSPACED.test(unit);
}

/** Whether a word would be cut in two there. */
export function splitsWord(text: string, at: number): boolean {
  return isInWord(text[at - 1]) && isInWord(text[at]);
}

/** Puts texts together that were written apart, with a blank where two words would become one. */
function joinWords(first: string, second: string): string {
  const needsBlank = /\S/.test(first.slice(-1)) && !UNSPACED.test(first.slice(-1)) && isInWord(second[0]);
  return needsBlank ? `${first} ${second}` : first + second;
}

interface TextChange {
  start: number;
  end: number;
  /** What stands there now. */
  text: string;
}

/** The one range of whole words in which a text has changed. */
function changeBetween(before: string, after: string): TextChange {
  let { end, start } = commonEnds(before, after);
  while (start && (splitsWord(before, start) || splitsWord(after, start))) start--;
  while (end && (splitsWord(before, before.length - end) || splitsWord(after, after.length - end))) end--;
  return { start, end: before.length - end, text: after.slice(start, after.length - end) };
}

/**
 * The change from `before` to `after`, made in `target`, which somebody else has made of `before`. Nothing if both have rewritten the
 * same words.
 */
export function mergeTexts(before: string, after: string, target: string): string | undefined {
  if (before === target || after === target) return after;
  if (before === after) return target;
  const ours = changeBetween(before, after);
  const theirs = changeBetween(before, target);
  const replace = (start: number, text: string, end: number) => before.slice(0, start) + text + before.slice(end);
  if (ours.start === theirs.start && ours.end === theirs.end) {
    // One has gone on from what the other has: a save whose answer got lost, for example.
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

/** Where a caret belongs after others have changed the text around it: it stays at its word. */
export function moveCaret(before: string, after: string, offset: number): number {
  if (before === after) return offset;
  const { end, start } = commonEnds(before, after);
  const changeEnd = before.length - end;
  const isAtItsWord = offset === start && (isInWord(before[offset - 1]) || !isInWord(before[offset]));
  if (offset < start || isAtItsWord) return offset;
  if (offset >= changeEnd) return offset + after.length - before.length;
  return after.length - end;
}
