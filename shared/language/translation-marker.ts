/**
 * Reads translation markers: "[[", the English text, white space, "=", an id of letters and digits, "]]". Doesn't use
 * the DOM, because pages, the main process, the service worker and the check of the project's texts all use it.
 */

export interface TranslationMarker {
  /** Identifies the text in every language's table */
  id: string;
  /** The English text, which is shown if a table doesn't contain the id. Callers replace its placeholders. */
  text: string;
  /** The positions of the marker in the text that contains it */
  start: number;
  end: number;
}

/** The texts of a language by marker id */
export type TranslationTable = Readonly<Record<string, string>>;

const OPENING = "[[";
const ENDING = /\s=([a-z0-9]+)\]\]/gi;

/** Whether a text may contain a marker. This is fast, because most texts contain none. */
export function mayContainMarker(text: string): boolean {
  return text.includes(OPENING);
}

/** Returns the markers of a text in their order. The English text may contain line breaks and brackets. */
export function* markersIn(text: string): Generator<TranslationMarker, void, undefined> {
  let start = text.indexOf(OPENING);
  // Searching only for the end of a marker keeps this fast for long texts with many brackets.
  const ending = new RegExp(ENDING);
  while (start >= 0) {
    ending.lastIndex = start + OPENING.length;
    const match = ending.exec(text);
    if (!match) return;
    const end = ending.lastIndex;
    yield { id: match[1]!, text: text.slice(start + OPENING.length, match.index), start, end };
    start = text.indexOf(OPENING, end);
  }
}

/** Returns the marker if the text consists of nothing else, and undefined otherwise. */
export function soleMarker(text: string): TranslationMarker | undefined {
  if (!text.startsWith(OPENING)) return undefined;
  const [marker] = markersIn(text);
  return marker?.end === text.length ? marker : undefined;
}

/** Returns the translation of a marker, or its English text. */
export function markerText(marker: Pick<TranslationMarker, "id" | "text">, table: TranslationTable): string {
  return (Object.hasOwn(table, marker.id) && table[marker.id]) || marker.text;
}

/** Returns the text with every marker replaced by its translation or its English text. */
export function translateMarkers(text: string, table: TranslationTable): string {
  let result = "";
  let end = 0;
  for (const marker of markersIn(text)) {
    result += text.slice(end, marker.start) + markerText(marker, table);
    end = marker.end;
  }
  return result + text.slice(end);
}
