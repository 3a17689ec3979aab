/** The editable fields of a document, and positions in them */
import { moveCaret } from "../../../shared/language/index.ts";
import type { DocumentSection, DocumentValue } from "../model/index.ts";
import type {
  EditorField,
  EditorPoint,
  EditorRange,
  EditorSelection,
  HistoryEntry,
  RangePoint,
} from "./editor-types.ts";

/** A card counts as one character, with a position before and after it. */
const CARD = "\uFFFC";

export const TITLE = "title";

/** The fields of a value, starting with the title */
export function fieldsOf({ sections, title }: DocumentValue): EditorField[] {
  const fields: EditorField[] = [{ key: TITLE, text: title, section: -1 }];
  for (const [section, entry] of sections.entries()) {
    if (entry.type === "list") {
      for (const [item, { id, text }] of entry.items.entries()) fields.push({ key: id, text, section, item });
    } else fields.push({ key: entry.id, text: entry.type === "bookmark" ? CARD : entry.text, section });
  }
  return fields;
}

/** The first position in a section */
export function startOf(section: DocumentSection): EditorPoint {
  return { key: section.type === "list" ? section.items[0]!.id : section.id, offset: 0 };
}

/** The last position in a field */
export function endOf({ key, text }: EditorField): EditorPoint {
  return { key, offset: text.length };
}

export function samePoint(a: EditorPoint, b: EditorPoint): boolean {
  return a.key === b.key && a.offset === b.offset;
}

export function sameSelection(a: EditorSelection | null, b: EditorSelection | null): boolean {
  return a === b || (a !== null && b !== null && samePoint(a.anchor, b.anchor) && samePoint(a.focus, b.focus));
}

/** A collapsed selection */
export function caretAt(point: EditorPoint): EditorSelection {
  return { anchor: point, focus: point };
}

function locate(fields: readonly EditorField[], { key, offset }: EditorPoint): RangePoint {
  const index = fields.findIndex((field) => field.key === key);
  if (index >= 0) return { index, offset: Math.min(offset, fields[index]!.text.length) };
  let left = offset;
  for (const [at, { text }] of fields.entries()) {
    if (left <= text.length) return { index: at, offset: left };
    left -= text.length;
  }
  return { index: fields.length - 1, offset: fields.at(-1)!.text.length };
}

/** A selection with its ends in document order */
export function rangeOf(fields: readonly EditorField[], { anchor, focus }: EditorSelection): EditorRange {
  const [a, b] = [locate(fields, anchor), locate(fields, focus)];
  const isBackward = a.index > b.index || (a.index === b.index && a.offset > b.offset);
  return isBackward ? { fields, a: b, b: a } : { fields, a, b };
}

/** Converts a position in the joined text of several fields, separated by line breaks, to a position in one of them. */
function pointInSpan(fields: readonly EditorField[], from: number, to: number, position: number): EditorPoint {
  let left = position;
  for (const field of fields.slice(from, to)) {
    if (left <= field.text.length) return { key: field.key, offset: left };
    left -= field.text.length + 1;
  }
  return endOf(fields[Math.max(from, to) - 1] ?? fields[0]!);
}

const isSecondHalf = (text: string, index: number) => /^[\uDC00-\uDFFF]/.test(text.charAt(index));

/** The position of a change, before and after it; `focus` is where the caret ended up. Null if no text has changed. */
export function caretOfChange(
  old: readonly EditorField[],
  now: readonly EditorField[],
  focus: EditorPoint | undefined,
): HistoryEntry["caret"] {
  const same = (a: EditorField | undefined, b: EditorField | undefined) => a?.key === b?.key && a?.text === b?.text;
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && same(old[start], now[start])) start++;
  if (start === old.length && start === now.length) return null;
  let end = 0;
  while (end < shorter - start && same(old.at(-1 - end), now.at(-1 - end))) end++;
  const [oldEnd, nowEnd] = [old.length - end, now.length - end];
  const spanOf = (fields: readonly EditorField[], to: number) =>
    fields
      .slice(start, to)
      .map(({ text }) => text)
      .join("\n");
  const [oldSpan, span] = [spanOf(old, oldEnd), spanOf(now, nowEnd)];

  const focusIndex = focus
    ? now.findIndex(({ key }, index) => index >= start && index < nowEnd && key === focus.key)
    : -1;
  let limit = Math.min(oldSpan.length, span.length);
  let focusAt = -1;
  let isAtEnd = false;
  if (focus && focusIndex >= 0) {
    const { length } = now[focusIndex]!.text;
    focusAt = now.slice(start, focusIndex).reduce((sum, { text }) => sum + text.length + 1, 0);
    focusAt += Math.min(focus.offset, length);
    isAtEnd = focus.offset >= length;
    limit = Math.min(limit, span.length - focusAt);
  } else {
    let prefix = 0;
    while (prefix < limit && oldSpan[prefix] === span[prefix]) prefix++;
    limit -= prefix;
  }
  let suffix = 0;
  while (suffix < limit && oldSpan.at(-1 - suffix) === span.at(-1 - suffix)) suffix++;
  if (suffix && isSecondHalf(span, span.length - suffix)) suffix--;
  const at = span.length - suffix;
  const isPastBreak = isAtEnd && at === focusAt + 1 && span[focusAt] === "\n";
  return {
    before: pointInSpan(old, start, oldEnd, oldSpan.length - suffix),
    after: pointInSpan(now, start, nowEnd, isPastBreak ? focusAt : at),
  };
}

/**
 * Updates a position after others have changed the text around it. It stays at its word, even if that is in another field
 * now, because a paragraph was split or joined to the previous one.
 */
export function followPoint(point: EditorPoint, old: readonly EditorField[], now: readonly EditorField[]): EditorPoint {
  const index = old.findIndex(({ key }) => key === point.key);
  if (index < 0) return point;
  const [before, after] = [new Set(old.map(({ key }) => key)), new Map(now.map(({ key }, at) => [key, at]))];
  // The field, or the one before it that still exists, with the deleted and the new ones below
  const from = old.findLastIndex(({ key }, at) => at <= index && after.has(key));
  const to = old.findIndex(({ key }, at) => at > from && after.has(key));
  const start = after.get(old[from]!.key)!;
  const end = now.findIndex(({ key }, at) => at > start && before.has(key));
  const [run, nowEnd] = [old.slice(from, to < 0 ? undefined : to), end < 0 ? now.length : end];
  const textOf = (fields: readonly EditorField[]) => fields.map(({ text }) => text).join("\n");
  const position = textOf(run.slice(0, index - from)).length + (index > from ? 1 : 0) + point.offset;
  return pointInSpan(now, start, nowEnd, moveCaret(textOf(run), textOf(now.slice(start, nowEnd)), position));
}

/** Updates a position for which only the changed sections are known. */
export function followInChange(point: EditorPoint, changed: DocumentValue, next: DocumentValue): EditorPoint {
  const old = fieldsOf(changed);
  const keys = new Set(old.map(({ key }) => key));
  const now = fieldsOf(next).filter(({ key }) => keys.has(key));
  return followPoint(point, old, now);
}
