/**
 * What differs between two versions of a document, and the same change made in a third one. Undo, redo and the merge with what
 * others have written all go this way, so that nobody's words get lost.
 */
import { commonEnds, mergeTexts } from "../../../shared/language/index.ts";
import {
  cloneDocumentValue,
  type DocumentListItem,
  type DocumentListSection,
  type DocumentSection,
  type DocumentTextSection,
  type DocumentValue,
  newDocumentId,
  sameEntry,
} from "./document-value.ts";

export interface ChangedSide {
  /** The changed sections as they are on this side. */
  readonly sections: readonly DocumentSection[];
  /** The ids of all sections. */
  readonly order: readonly string[];
  readonly title: string;
}

export interface SectionChanges {
  readonly before: ChangedSide;
  readonly after: ChangedSide;
  /** The sections that differ, or that only one side has. */
  readonly ids: readonly string[];
  readonly titleChanged: boolean;
}

/**
 * What happens where both sides have rewritten the same words, or one has deleted what the other has changed. In the "history" the
 * others' version stays, as undo is for one's own words. A "merge" keeps both versions, and deletions win.
 */
export type ChangePurpose = "history" | "merge";

interface Entry {
  readonly id: string;
}

function byId<T extends Entry>(entries: readonly T[]): Map<string, T> {
  return new Map(entries.map((entry) => [entry.id, entry]));
}

/** The changes that lead from `a` to `b`. */
export function describeSectionChanges(a: DocumentValue, b: DocumentValue): SectionChanges {
  // Most edits are in one place: what lies before and after it is the same objects.
  const shorter = Math.min(a.sections.length, b.sections.length);
  let start = 0;
  while (start < shorter && a.sections[start] === b.sections[start]) start++;
  let end = 0;
  while (end < shorter - start && a.sections.at(-1 - end) === b.sections.at(-1 - end)) end++;
  const between = ({ sections }: DocumentValue) => byId(sections.slice(start, sections.length - end));
  const [inA, inB] = [between(a), between(b)];
  const ids = [...new Set([...inA.keys(), ...inB.keys()])].filter((id) => !sameEntry(inA.get(id), inB.get(id)));
  const side = (value: DocumentValue, sections: Map<string, DocumentSection>): ChangedSide => ({
    sections: ids.flatMap((id) => sections.get(id) ?? []),
    order: value.sections.map(({ id }) => id),
    title: value.title,
  });
  return { before: side(a, inA), after: side(b, inB), ids, titleChanged: a.title !== b.title };
}

/** Makes one entry of the target's and of the change. `before` is missing where both have added it, `after` where it was deleted. */
type Combine<T> = (target: T, before: T | undefined, after: T | undefined) => readonly T[];

/** Makes a change in a list of sections or items. What the target has keeps its place; what is new goes before its next neighbour. */
function changeEntries<T extends Entry>(
  target: readonly T[],
  before: readonly T[],
  after: readonly T[],
  order: readonly string[],
  combine: Combine<T>,
  skip: () => void,
): T[] {
  const [old, changed, present] = [byId(before), byId(after), byId(target)];
  const kept = target.flatMap((entry) => {
    const [from, to] = [old.get(entry.id), changed.get(entry.id)];
    return from || to ? combine(entry, from, to) : [entry];
  });
  const neighbours = byId(kept);
  const added = new Map<string | undefined, T[]>();
  let next: string | undefined;
  for (const id of order.toReversed()) {
    const entry = changed.get(id);
    // What others have deleted stays deleted.
    const isMissing = entry && !present.has(id);
    const isNew = isMissing && !old.has(id);
    if (isMissing && !isNew && !sameEntry(old.get(id), entry)) skip();
    if (!isNew) next = neighbours.has(id) ? id : next;
    else if (added.has(next)) added.get(next)!.push(entry);
    else added.set(next, [entry]);
  }
  const addedBefore = (id?: string) => added.get(id)?.toReversed() ?? [];
  return [...kept.flatMap((entry) => [...addedBefore(entry.id), entry]), ...addedBefore()];
}

/** What two texts have in common, in place of the version that both come from. */
function sharedText(a: string, b: string): string {
  const { end, start } = commonEnds(a, b);
  return a.slice(0, start) + a.slice(a.length - end);
}

/** The rules of one purpose. `skip` hears of changes that can't be made; `keepsAll` leaves out deletions. */
function combining(purpose: ChangePurpose, skip: () => void, keepsAll: boolean): Combine<DocumentSection> {
  /** Both versions of what can't become one. */
  const both = <T extends Entry>(target: T, after: T | undefined, isBlank: (entry: T) => boolean): readonly T[] => {
    if (purpose === "history" || !after) {
      skip();
      return [target];
    }
    if (isBlank(after)) return [target];
    return isBlank(target) ? [after] : [after, { ...target, id: newDocumentId() }];
  };

  /** Texts of one id: those of items and of sections. */
  const text = <T extends DocumentListItem | DocumentTextSection>(
    target: T,
    before: T | undefined,
    after: T | undefined,
    rest: (target: T, before: T | undefined, after: T) => T,
  ): readonly T[] => {
    const merged = mergeTexts(before?.text ?? sharedText(after!.text, target.text), after?.text ?? "", target.text);
    if (merged === undefined) return both(target, after, (entry) => !entry.text.trim());
    if (after) return [{ ...rest(target, before, after), text: merged }];
    return merged.trim() ? [{ ...target, text: merged.trim() }] : [];
  };

  const combine =
    <T extends Entry>(change: Combine<T>): Combine<T> =>
    (target, before, after) => {
      if (!after && keepsAll) return [target];
      if (sameEntry(target, after) || sameEntry(target, before) || (!after && purpose === "merge")) {
        return after ? [after] : [];
      }
      return sameEntry(before, after) ? [target] : change(target, before, after);
    };

  const item = combine<DocumentListItem>((target, before, after) =>
    text(target, before, after, (theirs, from, to) =>
      from?.checked === to.checked ? theirs : { ...theirs, checked: to.checked },
    ),
  );

  const list = (
    target: DocumentListSection,
    before: DocumentListSection | undefined,
    after: DocumentListSection | undefined,
  ): readonly DocumentSection[] => {
    const changed = after?.items ?? [];
    const order = changed.map(({ id }) => id);
    const items = changeEntries(target.items, before?.items ?? [], changed, order, item, skip);
    const style = after && before?.style !== after.style ? after.style : target.style;
    if (!items.length && !after) return [];
    // Each side has deleted what the other has kept. Nobody has deleted the list.
    return [{ ...target, style, items: items.length ? items : target.items }];
  };

  return combine<DocumentSection>((target, before, after) => {
    const versions = [target, before, after].filter((version) => version !== undefined);
    const areAll = <T extends DocumentSection>(is: (version: DocumentSection) => version is T) => versions.every(is);
    if (areAll((version) => version.type === "list")) {
      return list(target as DocumentListSection, before as DocumentListSection, after as DocumentListSection);
    }
    if (areAll((version) => version.type === "bookmark")) return after ? [after] : [];
    if (areAll((version): version is DocumentTextSection => "text" in version)) {
      return text(
        target as DocumentTextSection,
        before as DocumentTextSection | undefined,
        after as DocumentTextSection | undefined,
        (theirs, from, to) => (from?.type === to.type ? theirs : { ...theirs, type: to.type }),
      );
    }
    return both(target, after, (entry) => "text" in entry && !entry.text.trim());
  });
}

/**
 * Makes the change in `target`, towards the side that is named: "before" takes it back. Words that others have written in the same
 * sections stay. The result may have no sections.
 */
export function applySectionChanges(
  target: DocumentValue,
  changes: SectionChanges,
  side: "before" | "after",
  purpose: ChangePurpose = "history",
): DocumentValue {
  const to = changes[side];
  const from = changes[side === "after" ? "before" : "after"];
  const title = mergeTexts(from.title, to.title, target.title);
  let isPartial = title === undefined;
  const skip = () => {
    isPartial = true;
  };
  const change = (keepsAll: boolean) => {
    const combine = combining(purpose, skip, keepsAll);
    return changeEntries(target.sections, from.sections, to.sections, to.order, combine, skip);
  };
  let sections = change(false);
  // What one section gives up may belong into another, which couldn't take it: a paragraph that was cut in two, for example.
  if (isPartial && purpose === "history") sections = change(true);
  if (title !== undefined) return { title, sections };
  if (purpose === "history" || !to.title.trim()) return { title: target.title, sections };
  if (!target.title.trim()) return { title: to.title, sections };
  const other: DocumentSection = { id: newDocumentId(), type: "paragraph", text: target.title };
  return { title: to.title, sections: [other, ...sections] };
}

/** What was written here since `base`, laid over what the server has by now. */
export function mergeDocumentValues(base: DocumentValue, local: DocumentValue, remote: DocumentValue): DocumentValue {
  const merged = applySectionChanges(remote, describeSectionChanges(base, local), "after", "merge");
  return merged.sections.length ? merged : cloneDocumentValue(remote);
}
