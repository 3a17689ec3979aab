/** Merges text that was moved between paragraphs, or between the items of a list, while others were changing it. */
import { mergeParagraphs, type Paragraph } from "../../../shared/language/index.ts";
import { sameEntry } from "./document-value.ts";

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

/**
 * Text moves when a paragraph or an item is split, or joined to the previous one. If it was changed on both sides, merging
 * entry by entry would keep the moved words twice or not at all. So entries that aren't in all versions are merged as one
 * text, together with the common one before them. Returns the versions with the merged text in each of them. With
 * `keepsRewritten`, nothing is merged where the target has other words instead of the changed ones.
 */
export function mergeMovedText<T extends Entry>(versions: Versions<T>, keepsRewritten = false): Versions<T> {
  if (sameRun(versions[0], versions[1]) || sameRun(versions[0], versions[2])) return versions;
  const known = versions.map(byId);
  const runs = versions.map((version) => {
    const found = new Map<string, T[]>();
    let run: T[] = [];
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
  return runs.map((found) => [...found.values()].flat()) as unknown as Versions<T>;
}
