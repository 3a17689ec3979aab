/**
 * Measures and cuts texts in Unicode code points, which is how the limits of stored fields are defined. Emoji are never
 * split.
 */

/** Returns the number of code points. */
export function codePointLength(text: string | null | undefined): number {
  let length = 0;
  for (const _ of text ?? "") length++;
  return length;
}

/** Returns the first `max` code points, or "" if `max` isn't a positive number. */
export function codePointSlice(text: string | null | undefined, max: number | string): string {
  return cutWhile(String(text ?? ""), max, () => 1);
}

/** Returns the longest beginning of a text whose URI encoding has at most `maxBytes` characters. */
export function cutToEncodedLength(text: string | null | undefined, maxBytes: number | string): string {
  return cutWhile(String(text ?? ""), maxBytes, (character) => encodeURIComponent(character).length);
}

function cutWhile(text: string, max: number | string, sizeOf: (character: string) => number): string {
  let left = Number.parseInt(String(max), 10);
  let end = 0;
  for (const character of text) {
    left -= sizeOf(character);
    if (!(left >= 0)) break;
    end += character.length;
  }
  return text.slice(0, end);
}
