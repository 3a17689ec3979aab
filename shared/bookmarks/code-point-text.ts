/** Measures and cuts of texts in Unicode code points, as the stored fields count them: an emoji is never split. */

/** The number of code points. */
export function codePointLength(text: string | null | undefined): number {
  let length = 0;
  for (const _ of text ?? "") length++;
  return length;
}

/** The first `max` code points; none when `max` is no whole number above 0. */
export function codePointSlice(text: string | null | undefined, max: number | string): string {
  return cutWhile(String(text ?? ""), max, () => 1);
}

/** The longest start of a text whose URI-component encoding takes at most `maxBytes` characters. */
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
