/**
 * Documents as lines, so that text can be merged when it was moved between paragraphs and items of lists, or items were
 * moved between lists
 */
import type {
  DocumentBookmarkSection,
  DocumentListItem,
  DocumentListSection,
  DocumentSection,
  DocumentTextSection,
} from "./document-value.ts";

/** Three versions of a document or a part of it. The changes from `before` to `after` are applied to `target`. */
export type Versions<T> = readonly [before: readonly T[], after: readonly T[], target: readonly T[]];

/** An item with its list */
interface ListLine extends DocumentListItem {
  readonly list: Omit<DocumentListSection, "items">;
}

/** A line of a document: a paragraph, a heading, a card or an item of a list */
export type Line = DocumentTextSection | DocumentBookmarkSection | ListLine;

export function linesOf(sections: readonly DocumentSection[]): readonly Line[] {
  return sections.flatMap((section): readonly Line[] => {
    if (section.type !== "list") return [section];
    const { items, ...list } = section;
    return items.map((item) => ({ ...item, list }));
  });
}

/** The opposite of `linesOf`. The items of a list stay together, even if others have added a paragraph between them. */
export function sectionsOf(lines: readonly Line[]): readonly DocumentSection[] {
  const lists = new Map<string, DocumentListItem[]>();
  return lines.flatMap((line): DocumentSection[] => {
    if (!("list" in line)) return [line];
    const { list, ...item } = line;
    const known = lists.get(list.id);
    if (known) {
      known.push(item);
      return [];
    }
    const items = [item];
    lists.set(list.id, items);
    return [{ ...list, items }];
  });
}

/**
 * Moves items to the same list in all versions: to the one that the changed version has moved them to, otherwise to that
 * of the target. Pasting paragraphs into a list, for example, moves all items below them to a new one.
 */
export function inSameLists(versions: Versions<Line>): Versions<Line> {
  const [old, changed, present] = versions.map((lines) => {
    return new Map(lines.flatMap((line) => ("list" in line ? [[line.id, line.list.id]] : [])));
  });
  const listOf = ({ id }: Line) => {
    const [from, to, there] = [old!.get(id), changed!.get(id), present!.get(id)];
    return to && there && (from === to ? there : to);
  };
  return versions.map((lines) => {
    // Other items stay with those around them.
    const lists = new Map<string, string>();
    const follow = (line: Line) => {
      const id = "list" in line && listOf(line);
      if (id) lists.set(line.list.id, id);
    };
    lines.toReversed().forEach(follow);
    return lines.map((line) => {
      follow(line);
      const id = "list" in line && lists.get(line.list.id);
      return id && id !== line.list.id ? { ...line, list: { ...line.list, id } } : line;
    });
  }) as unknown as Versions<Line>;
}
