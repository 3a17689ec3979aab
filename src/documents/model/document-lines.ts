/**
 * Documents as lines: the title, paragraphs, cards and items of lists. Text can move between neighboring lines, and items
 * between lists.
 */
import { TITLE_LOCK } from "../../../shared/protocol/index.ts";
import {
  type DocumentBookmarkSection,
  type DocumentListItem,
  type DocumentListSection,
  type DocumentSection,
  type DocumentTextSection,
  type DocumentValue,
  sameEntry,
} from "./document-value.ts";

/** Stands before the items of a list */
type ListHead = Omit<DocumentListSection, "items">;

interface ListLine extends DocumentListItem {
  readonly list: ListHead;
}

export type Line = DocumentTextSection | DocumentBookmarkSection | ListHead | ListLine;

export function textOf(line: Line): string {
  return "text" in line ? line.text : "";
}

export function sameLines(a: readonly Line[], b: readonly Line[]): boolean {
  return a.length === b.length && a.every((line, index) => sameEntry(line, b[index]));
}

/** Returns a function that changes the id of an entry if an earlier one has it. */
function idChanger(): <Entry extends { readonly id: string }>(entry: Entry) => Entry {
  const known = new Set<string>();
  return (entry) => {
    let { id } = entry;
    while (known.has(id)) id += "-2";
    known.add(id);
    return id === entry.id ? entry : { ...entry, id };
  };
}

/** Documents of earlier versions may have items with the same id in several lists. */
function withOwnIds(lines: readonly Line[]): readonly Line[] {
  const change = idChanger();
  return lines.map((line) => ("style" in line ? line : change(line)));
}

/**
 * Two windows may have restored the same deleted line in different places. If they have written different text in it
 * since, both remain.
 */
function withoutRepeated(lines: readonly Line[]): readonly Line[] {
  const texts = new Map<string, string>();
  return lines.filter((line) => {
    if ("style" in line) return true;
    const [first, text] = [texts.get(line.id), textOf(line)];
    if (first === undefined) texts.set(line.id, text);
    return first !== text;
  });
}

export function linesOf({ sections, title }: DocumentValue): readonly Line[] {
  const lines = sections.flatMap((section): readonly Line[] => {
    if (section.type !== "list") return [section];
    const { items, ...list } = section;
    return [list, ...items.map((item) => ({ ...item, list }))];
  });
  return withOwnIds([{ id: TITLE_LOCK, type: "heading", text: title }, ...lines]);
}

/** The opposite of `linesOf`. Lists without items are left out. */
export function documentOf(lines: readonly Line[]): DocumentValue {
  const [title, ...rest] = withOwnIds(withoutRepeated(lines));
  const sections: DocumentSection[] = [];
  let list: ListHead | undefined;
  let items: DocumentListItem[] | undefined;
  for (const line of rest) {
    if ("style" in line) {
      if (line.id !== list?.id) [list, items] = [line, undefined];
    } else if ("list" in line) {
      const { list: ownList, ...item } = line;
      if (!items) {
        // An item may have lost its list, while others have added a paragraph above it.
        list ??= ownList;
        items = [];
        sections.push({ ...list, items });
      }
      items.push(item);
    } else {
      sections.push(line);
      list = items = undefined;
    }
  }
  return { title: textOf(title!), sections: sections.map(idChanger()) };
}

/**
 * Divides versions into runs: each begins with a line that all of them have, and contains the others below it. Text only
 * moves within a run.
 */
export function runsOf(versions: readonly (readonly Line[])[]): readonly ReadonlyMap<string, readonly Line[]>[] {
  const known = versions.map((lines) => new Set(lines.flatMap((line) => ("style" in line ? [] : line.id))));
  return versions.map((lines) => {
    const runs = new Map<string, Line[]>();
    let run: Line[] = [];
    for (const line of lines) {
      if (!("style" in line) && known.every((ids) => ids.has(line.id))) {
        run = [];
        runs.set(line.id, run);
      }
      run.push(line);
    }
    return runs;
  });
}

/**
 * The version `after`, but with these sections, and all text that was exchanged with them, as they were before. Cards
 * below them stay where they are now.
 */
export function withoutChangesIn(ids: readonly string[], before: DocumentValue, after: DocumentValue): DocumentValue {
  const versions = [linesOf(before), linesOf(after)];
  const [old, now] = runsOf(versions);
  // A moved card has another id in each version. If only one of them is left out, it is there twice, or not at all.
  const cards = versions
    .flat()
    .flatMap((line) => ("bookmarkId" in line && ids.includes(line.id) ? line.bookmarkId : []));
  const isTakenCard = (line: Line) => "bookmarkId" in line && cards.includes(line.bookmarkId);
  const isOld = ({ id }: Line) => versions[0]!.some((line) => line.id === id);
  const isTaken = (line: Line) => ids.includes("list" in line ? line.list.id : line.id) || isTakenCard(line);
  const isOtherCard = (line: Line) => "bookmarkId" in line && !isTaken(line);
  const lines = Array.from(now!, ([id, all]) => {
    const run = all.filter((line) => !isTakenCard(line) || isOld(line));
    const [first, ...below] = old!.get(id)!;
    if (![first!, ...below, ...run].some(isTaken)) return run;
    return [first!, ...below.filter((line) => !isOtherCard(line)), ...run.slice(1).filter(isOtherCard)];
  });
  return documentOf(lines.flat());
}
