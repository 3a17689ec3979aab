/**
 * The one reader of translation markers: two opening square brackets, the English text, a white space, an equals sign,
 * an id of letters and digits, two closing brackets. Free of the DOM: pages, the main process, the service worker and
 * the check of our texts all read through it.
 */

export interface TranslationMarker {
  /** Names the text in every language's table. */
  id: string;
  /** The English text, which is shown where a table lacks the id. Callers fill in its placeholders. */
  text: string;
  /** Where the marker begins and ends in the text that holds it. */
  start: number;
  end: number;
}

/** A language's texts by marker id. */
export type TranslationTable = Readonly<Record<string, string>>;

const OPENING = "[[";
const ENDING = /\s=([a-z0-9]+)\]\]/gi;

/** Whether a text may hold a marker: a cheap question for the many that hold none. */
export function mayHoldMarker(text: string): boolean {
  return text.includes(OPENING);
}

/** The markers of a text, in their order. The English text may hold line breaks and brackets. */
export function* markersIn(text: string): Generator<TranslationMarker, void, undefined> {
  let start = text.indexOf(OPENING);
  // Looking for the next ending, rather than for the next whole marker, keeps long texts full of brackets cheap.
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

/** The marker that a text consists of, or nothing when there is anything around it. */
export function soleMarker(text: string): TranslationMarker | undefined {
  if (!text.startsWith(OPENING)) return undefined;
  const [marker] = markersIn(text);
  return marker?.end === text.length ? marker : undefined;
}

/** The table's text for a marker, or its English text. */
export function markerText(marker: Pick<TranslationMarker, "id" | "text">, table: TranslationTable): string {
  return (Object.hasOwn(table, marker.id) && table[marker.id]) || marker.text;
}

/** The text with every marker replaced by the table's text or its English one. */
export function translateMarkers(text: string, table: TranslationTable): string {
  let result = "";
  let end = 0;
  for (const marker of markersIn(text)) {
    result += text.slice(end, marker.start) + markerText(marker, table);
    end = marker.end;
  }
  return result + text.slice(end);
}
