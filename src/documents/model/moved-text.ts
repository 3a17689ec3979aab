/** Merges text that was moved between paragraphs and items of lists while others were changing it. */
import { mergeParagraphs, type Paragraph } from "../../../shared/language/index.ts";
import {
  type DocumentBookmarkSection,
  type DocumentListItem,
  type DocumentListSection,
  type DocumentSection,
  type DocumentTextSection,
  sameEntry,
} from "./document-value.ts";

export interface Entry {
  readonly id: string;
}

export function byId<T extends Entry>(entries: readonly T[]): Map<string, T> {
  return new Map(entries.map((entry) => [entry.id, entry]));
}

function isParagraph<T extends Entry>(entry: T): entry is T & Paragraph {
  return "text" in entry;
}

function sameRun(a: readonly Entry[], b: readonly Entry[]): boolean {
  return a.length === b.length && a.every((entry, index) => sameEntry(entry, b[index]));
}

/** Whether text may have moved between paragraphs. It hasn't if they were only deleted. */
function movesText(before: readonly Paragraph[], after: readonly Paragraph[]): boolean {
  const [old, left] = [byId(before), byId(after)];
  const gone = before.filter(({ id }) => !left.has(id));
  if (!gone.length && after.length === before.length) return false;
  return after.some(({ id, text }) => old.get(id)?.text !== text) || !gone.some(({ text }) => text.trim());
}

type Versions<T> = readonly [before: readonly T[], after: readonly T[], target: readonly T[]];

/** An item with its list */
interface ListLine extends DocumentListItem {
  readonly list: Omit<DocumentListSection, "items">;
}

type Line = DocumentTextSection | DocumentBookmarkSection | ListLine;

/** The lines of each list, so that unchanged ones stay the same objects */
const linesOfLists = new WeakMap<DocumentListSection, readonly ListLine[]>();
/** The list that each line was created for */
const listsOfLines = new WeakMap<ListLine, DocumentListSection>();

function linesOfList(section: DocumentListSection): readonly ListLine[] {
  const known = linesOfLists.get(section);
  if (known) return known;
  const { items, ...list } = section;
  const lines = items.map((item): ListLine => ({ ...item, list }));
  for (const line of lines) listsOfLines.set(line, section);
  linesOfLists.set(section, lines);
  return lines;
}

function linesOf(sections: readonly DocumentSection[]): readonly Line[] {
  return sections.flatMap((section): readonly Line[] => (section.type === "list" ? linesOfList(section) : [section]));
}

/** The opposite of `linesOf` */
function sectionsOf(lines: readonly Line[]): readonly DocumentSection[] {
  const parts: (Exclude<Line, ListLine> | [ListLine, ...ListLine[]])[] = [];
  for (const line of lines) {
    const last = parts.at(-1);
    if (!("list" in line)) parts.push(line);
    else if (Array.isArray(last) && last[0].list.id === line.list.id) last.push(line);
    else parts.push([line]);
  }
  const lists = new Set<string>();
  return parts.map((part) => {
    if (!Array.isArray(part)) return part;
    const [{ id, list }] = part;
    // If there is a paragraph in the middle of a list now, its second part is another list, with the same id in every
    // window.
    const listId = lists.has(list.id) ? `${id}-list` : list.id;
    lists.add(list.id);
    const old = listsOfLines.get(part[0]);
    const oldLines = old?.id === listId ? linesOfLists.get(old)! : [];
    if (oldLines.length === part.length && oldLines.every((line, index) => line === part[index])) return old!;
    return { ...list, id: listId, items: part.map(({ id, text, checked }) => ({ id, text, checked })) };
  });
}

/**
 * Moves items to the same list in all versions: to the one that the changed version has moved them to, otherwise to that
 * of the target. Pasting paragraphs into a list, for example, moves all items below them to a new one.
 */
function inSameLists(versions: Versions<Line>): Versions<Line> {
  const [old, changed, present] = versions.map((lines) => {
    return new Map(lines.flatMap((line) => ("list" in line ? [[line.id, line.list.id]] : [])));
  });
  const listOf = ({ id }: Line) => {
    const [from, to, there] = [old!.get(id), changed!.get(id), present!.get(id)];
    return from && to && there && (from === to ? there : to);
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

/**
 * Text moves when a paragraph or an item is split, or joined to the previous one. If it was changed on both sides, merging
 * entry by entry would keep the moved words twice or not at all. So entries that aren't in all versions are merged as one
 * text, together with the common one before them. Returns the versions with the merged text in each of them. With
 * `keepsRewritten`, nothing is merged where the target has other words instead of the changed ones.
 */
export function mergeMovedText(versions: Versions<DocumentSection>, keepsRewritten = false): Versions<DocumentSection> {
  const [before, after, target] = versions;
  if (sameRun(before, after) || sameRun(before, target)) return versions;
  // Most edits are close to each other, so the sections before and after them are the same objects.
  const shortest = Math.min(...versions.map(({ length }) => length));
  const isSame = (index: number) => versions.every((version) => version.at(index) === before.at(index));
  let start = 0;
  while (start < shortest && isSame(start)) start++;
  let end = 0;
  while (end < shortest - start && isSame(-1 - end)) end++;
  // Text can move to the section above.
  start = Math.max(0, start - 1);
  const [old, changed, present] = versions.map((version) => linesOf(version.slice(start, version.length - end)));
  const merged = mergeLines(inSameLists([old!, changed!, present!]), keepsRewritten).map(sectionsOf);
  const whole = merged.map((sections) => [
    ...before.slice(0, start),
    ...sections,
    ...before.slice(before.length - end),
  ]);
  return whole as unknown as Versions<DocumentSection>;
}

/** Divides versions at the lines that all of them have. Each run begins with one and contains the others below it. */
function runsOf(versions: readonly (readonly Line[])[]): readonly ReadonlyMap<string, readonly Line[]>[] {
  const known = versions.map(byId);
  return versions.map((version) => {
    const found = new Map<string, Line[]>();
    let run: Line[] = [];
    const start = (key: string) => {
      run = [];
      found.set(key, run);
    };
    start("");
    for (const entry of version) {
      const isCommon = known.every((entries) => entries.has(entry.id));
      if (isCommon) start(entry.id);
      run.push(entry);
      if (isCommon && !isParagraph(entry)) start(`after ${entry.id}`);
    }
    return found;
  });
}

/** Returns these sections and all others with which they have exchanged text between two versions. */
export function withMovedText(
  ids: Iterable<string>,
  before: readonly DocumentSection[],
  after: readonly DocumentSection[],
): ReadonlySet<string> {
  const [old, now] = runsOf([linesOf(before), linesOf(after)]);
  const moves = [...old!.keys()].flatMap((id) => {
    const [from, to] = [old!.get(id)!.filter(isParagraph), now!.get(id)!.filter(isParagraph)];
    return movesText(from, to) ? [[...from, ...to].map((line) => ("list" in line ? line.list.id : line.id))] : [];
  });
  const all = new Set(ids);
  // A list may have exchanged text with the sections above and below it.
  for (let size = 0; size < all.size; ) {
    size = all.size;
    for (const move of moves) if (move.some((id) => all.has(id))) for (const id of move) all.add(id);
  }
  return all;
}

function mergeLines(versions: Versions<Line>, keepsRewritten: boolean): readonly (readonly Line[])[] {
  const known = versions.map(byId);
  const runs = runsOf(versions).map((found) => new Map(found));
  for (const id of runs[0]!.keys()) {
    const own = runs.flatMap((found) => {
      const run = found.get(id);
      return run?.every(isParagraph) ? [run] : [];
    });
    const [before, after, target] = own;
    if (!before || !after || !target || sameRun(before, after) || sameRun(before, target)) continue;
    if (!movesText(before, after) && !movesText(before, target)) continue;
    const { isRewritten, paragraphs } = mergeParagraphs(before, after, target);
    if (!paragraphs || (isRewritten && keepsRewritten)) continue;
    runs.forEach((found, index) => {
      const entryOf = (name: string) => [known[index]!, ...known].find((entries) => entries.has(name))!.get(name)!;
      found.set(
        id,
        paragraphs.map((paragraph) => ({ ...entryOf(paragraph.id), text: paragraph.text })),
      );
    });
  }
  return runs.map((found) => withoutRepeatedIds([...found.values()].flat()));
}

/**
 * Two windows may have restored the same deleted paragraph in different places. If they have written different text in
 * it since, both remain.
 */
function withoutRepeatedIds(lines: readonly Line[]): readonly Line[] {
  const known = new Map<string, Line>();
  return lines.flatMap((line) => {
    const first = known.get(line.id);
    known.set(line.id, first ?? line);
    if (!first) return [line];
    const isOther = isParagraph(first) && isParagraph(line) && first.text !== line.text;
    return isOther ? [{ ...line, id: `${line.id}-2` }] : [];
  });
}
