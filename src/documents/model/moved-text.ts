/** Merges text that was moved between paragraphs and items of lists while others were changing it. */
import { mergeParagraphs, type Paragraph } from "../../../shared/language/index.ts";
import { inSameLists, type Line, linesOf, sectionsOf, type Versions } from "./document-lines.ts";
import { type DocumentSection, sameEntry } from "./document-value.ts";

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

/** Whether text may have moved between paragraphs. It hasn't if they were only added or only deleted. */
function movesText(before: readonly Paragraph[], after: readonly Paragraph[]): boolean {
  const [old, left] = [byId(before), byId(after)];
  const gone = before.filter(({ id }) => !left.has(id));
  if (!gone.length) return after.length > before.length && before.some(({ id, text }) => left.get(id)!.text !== text);
  return after.some(({ id, text }) => old.get(id)?.text !== text) || !gone.some(({ text }) => text.trim());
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
    const isOther = first && isParagraph(first) && isParagraph(line) && first.text !== line.text;
    if (first && !isOther) return [];
    let { id } = line;
    while (known.has(id)) id += "-2";
    known.set(id, line);
    return [first ? { ...line, id } : line];
  });
}
