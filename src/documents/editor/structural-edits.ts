/**
 * Edits that affect more than one field, calculated on the value: breaks, typing over several fields, pasted blocks,
 * removed cards. Each returns the new value and the position of the caret.
 */
import {
  type DocumentBlock,
  type DocumentListSection,
  type DocumentSection,
  type DocumentTextSection,
  type DocumentValue,
  newDocumentId,
  withSectionIds,
} from "../model/index.ts";
import { caretAt, endOf, fieldsOf, rangeOf } from "./editor-fields.ts";
import type { EditingRange, EditorField, EditorPoint, EditorRange, EditorSelection } from "./editor-types.ts";

export interface Edit {
  readonly next: DocumentValue;
  readonly selection: EditorSelection;
}

export function makeParagraph(text = ""): DocumentTextSection {
  return { id: newDocumentId(), type: "paragraph", text };
}

/** A document always needs a place to write in. */
export function orEmptyParagraph(sections: readonly DocumentSection[]): readonly DocumentSection[] {
  return sections.length ? sections : [makeParagraph()];
}

/** The range with an empty paragraph instead of, or beside, a card at either end */
export function withoutCardsAtEnds(value: DocumentValue, range: EditorRange): EditingRange {
  const { a, b, fields } = range;
  const [start, end] = [fields[a.index]!, fields[b.index]!];
  const isCard = ({ section }: EditorField) => value.sections[section]?.type === "bookmark";
  if (!isCard(start) && !isCard(end)) return { ...range, value };
  let { sections } = value;
  const put = (card: EditorField, place: "before" | "after" | "instead"): EditorPoint => {
    const paragraph = makeParagraph();
    const index = sections.findIndex(({ id }) => id === card.key);
    sections = sections.toSpliced(index + (place === "after" ? 1 : 0), place === "instead" ? 1 : 0, paragraph);
    return { key: paragraph.id, offset: 0 };
  };
  let anchor: EditorPoint = { key: start.key, offset: a.offset };
  let focus: EditorPoint = { key: end.key, offset: b.offset };
  if (isCard(start)) {
    const staysBelow = start === end && b.offset === 0;
    anchor = put(start, a.offset === 1 ? "after" : staysBelow ? "before" : "instead");
  }
  if (start === end) focus = anchor;
  else if (isCard(end)) focus = put(end, b.offset === 0 ? "before" : "instead");
  const next = { title: value.title, sections };
  return { ...rangeOf(fieldsOf(next), { anchor, focus }), value: next };
}

function ends({ a, b, fields }: EditorRange) {
  const [start, end] = [fields[a.index]!, fields[b.index]!];
  return { start, end, before: start.text.slice(0, a.offset), after: end.text.slice(b.offset) };
}

/** Sets the text of the range's first field, and removes all others up to and including the last one. */
function closeRange(range: EditingRange, text: string): DocumentValue {
  const { end, start } = ends(range);
  const { sections, title } = range.value;
  const [first, last] = [sections[start.section], sections[end.section]];
  const left: DocumentSection[] = [];
  if (first?.type === "list") {
    const items = first.items.slice(0, start.item! + 1).with(start.item!, { ...first.items[start.item!]!, text });
    left.push({ ...first, items: first === last ? [...items, ...first.items.slice(end.item! + 1)] : items });
  } else if (first) left.push({ ...(first as DocumentTextSection), text });
  if (last !== first && last?.type === "list" && end.item! + 1 < last.items.length) {
    left.push({ ...last, items: last.items.slice(end.item! + 1) });
  }
  const from = Math.max(start.section, 0);
  return {
    title: start.section < 0 ? text : title,
    sections: sections.toSpliced(from, end.section - from + 1, ...left),
  };
}

/** Replaces a range with text. */
export function replaceRange(range: EditingRange, text: string): Edit {
  const { after, before, start } = ends(range);
  const { sections, title } = closeRange(range, before + text + after);
  const selection = caretAt({ key: start.key, offset: before.length + text.length });
  return { next: { title, sections: orEmptyParagraph(sections) }, selection };
}

/** Joins the two fields around the caret. If one of them is empty, the result has the type of the other. */
export function joinFields(value: DocumentValue, fields: readonly EditorField[], index: number): Edit {
  const [upper, lower] = [fields[index]!, fields[index + 1]!];
  const section = value.sections[upper.section];
  if (section && section.type !== "list" && !upper.text) {
    const next = { title: value.title, sections: value.sections.toSpliced(upper.section, 1) };
    return { next, selection: caretAt({ key: lower.key, offset: 0 }) };
  }
  const range = { fields, a: { index, offset: upper.text.length }, b: { index: index + 1, offset: 0 }, value };
  return replaceRange(range, "");
}

/**
 * Handles Enter: a new paragraph, a new item, or leaving a list. With `lineBreak`, adds a new line in the same field.
 */
export function breakAt(range: EditingRange, lineBreak: boolean): Edit {
  const { after, before, start } = ends(range);
  if (lineBreak) return replaceRange(range, "\n");
  const list = range.value.sections[start.section];
  const isInList = list?.type === "list";
  const isEmptyLast =
    isInList && range.a.index === range.b.index && !start.text && start.item === list.items.length - 1;
  const { sections, title } = closeRange(range, before);
  if (!isInList || isEmptyLast) {
    const paragraph = makeParagraph(after);
    let next = sections.toSpliced(start.section + 1, 0, paragraph);
    if (isEmptyLast) {
      const items = list.items.slice(0, -1);
      next = next.toSpliced(start.section, 1, ...(items.length ? [{ ...list, items }] : []));
    }
    return { next: { title, sections: next }, selection: caretAt({ key: paragraph.id, offset: 0 }) };
  }
  const item = { id: newDocumentId(), text: after, checked: false };
  const cut = sections[start.section] as DocumentListSection;
  const next = sections.with(start.section, { ...cut, items: cut.items.toSpliced(start.item! + 1, 0, item) });
  return { next: { title, sections: next }, selection: caretAt({ key: item.id, offset: 0 }) };
}

/** The part of a section that remains above a replaced range */
function headOf(section: DocumentSection | undefined, field: EditorField, text: string): DocumentSection[] {
  if (!section) return [];
  if (section.type !== "list") return text ? [{ ...(section as DocumentTextSection), text }] : [];
  const cut = text ? [{ ...section.items[field.item!]!, text }] : [];
  const items = [...section.items.slice(0, field.item), ...cut];
  return items.length ? [{ ...section, items }] : [];
}

/** The part that remains below it */
function tailOf(section: DocumentSection | undefined, field: EditorField, text: string): DocumentSection[] {
  if (!section) return text ? [makeParagraph(text)] : [];
  if (section.type !== "list") return text ? [{ ...(section as DocumentTextSection), text }] : [];
  const cut = text ? [{ ...section.items[field.item!]!, id: newDocumentId(), text }] : [];
  const items = [...cut, ...section.items.slice(field.item! + 1)];
  return items.length ? [{ ...section, items }] : [];
}

/** Puts sections below others. Where two lists of the same style meet, the result is one list. */
function joinSections(above: readonly DocumentSection[], below: readonly DocumentSection[]): DocumentSection[] {
  const [last, first] = [above.at(-1), below[0]];
  const isOneList = last?.type === "list" && first?.type === "list" && last.style === first.style;
  if (!isOneList) return [...above, ...below];
  return [...above.slice(0, -1), { ...last, items: [...last.items, ...first.items] }, ...below.slice(1)];
}

/** Replaces a range with blocks. With `inline`, the text of a single block is inserted into the range's field. */
export function buildInsertion(
  blocks: readonly (DocumentBlock | DocumentSection)[],
  range: EditingRange,
  inline: boolean,
): Edit {
  const [block] = blocks;
  if (inline && block && "text" in block) return replaceRange(range, block.text);
  const { after, before, end, start } = ends(range);
  const { sections, title } = range.value;
  const head = headOf(sections[start.section], start, before);
  const tail = tailOf(sections[end.section], end, after).map((section) =>
    section.id === head[0]?.id ? { ...section, id: newDocumentId() } : section,
  );
  const inserted = withSectionIds(blocks);
  const from = Math.max(start.section, 0);
  const next = {
    title: start.section < 0 ? before : title,
    sections: orEmptyParagraph(
      sections.toSpliced(from, end.section - from + 1, ...joinSections(joinSections(head, inserted), tail)),
    ),
  };
  const last = fieldsOf({ title: "", sections: inserted }).at(-1)!;
  return { next, selection: caretAt(endOf(last)) };
}

/** Removes `count` cards, starting with this one; undefined if any of them isn't a card. */
export function withoutBookmarks(value: DocumentValue, sectionId: string, count: number): Edit | undefined {
  const index = value.sections.findIndex(({ id }) => id === sectionId);
  const removed = value.sections.slice(index, index + count);
  if (index < 0 || removed.length < count || removed.some(({ type }) => type !== "bookmark")) return;
  const next = { title: value.title, sections: orEmptyParagraph(value.sections.toSpliced(index, count)) };
  const above = fieldsOf(value).findLast(({ section }) => section < index)!;
  return { next, selection: caretAt(endOf(above)) };
}
