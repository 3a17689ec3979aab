/** Keeps carets at their word while others change the text. */
import { mergeTextVersions } from "./merge-text-versions.ts";
import { commonEnds, isInWord, splitsWord } from "./text-changes.ts";

/**
 * Finds the change between two texts. If there are several, the texts may end in the same letters by chance, so only
 * whole words count.
 */
function findChange(before: string, after: string): { start: number; end: number } {
  let { end, start } = commonEnds(before, after);
  const splits = (text: string) => splitsWord(text, text.length - end);
  if (start + end < Math.min(before.length, after.length)) while (splits(before) || splits(after)) end--;
  return { start, end: before.length - end };
}

/** Returns the new position of a caret after others have changed the text around it. It stays at its word. */
export function moveCaret(before: string, after: string, offset: number): number {
  if (before === after) return offset;
  const { end, start } = findChange(before, after);
  const isBehindWord = isInWord(before[offset - 1]);
  const isBeforeWord = !isBehindWord && isInWord(before[offset]);
  if (offset < start) return offset;
  if (offset > end || (isBeforeWord && offset === end)) return offset + after.length - before.length;
  if (offset === start && !isBeforeWord) {
    // Others may still be typing the word in front of the caret.
    let place = offset;
    if (isBehindWord && !splitsWord(before, offset)) while (splitsWord(after, place)) place++;
    return place;
  }
  // There are changes on both sides of the caret.
  const [place, next] = mergeTextVersions(before, before, after, [offset, offset + 1]).positions;
  return isBeforeWord && next! > place! && !splitsWord(after, next! - 1) ? next! - 1 : place!;
}
