/**
 * Finds the differences between two versions of a document, and applies them to a third one. Undo, redo and merging
 * with others' changes all use this, so that no text is lost.
 */
import { commonEnds, mergeTextVersions } from "../../../shared/language/index.ts";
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
import { byId, type Entry, mergeMovedText } from "./moved-text.ts";

export interface ChangedSide {
  /** The changed sections as they are on this side */
  readonly sections: readonly DocumentSection[];
  /** The ids of all sections */
  readonly order: readonly string[];
  readonly title: string;
}

export interface SectionChanges {
  readonly before: ChangedSide;
  readonly after: ChangedSide;
  /** The sections that differ, or that only one side has */
  readonly ids: readonly string[];
  readonly titleChanged: boolean;
}

/**
 * How to resolve conflicts: both sides have changed the same words, or one has deleted what the other has changed. For
 * "history", the others' version stays, because undo only applies to the user's own edits. For "merge", both versions
 * stay, but deletions win.
 */
export type ChangePurpose = "history" | "merge";

/** The changes from `a` to `b` */
export function describeSectionChanges(a: DocumentValue, b: DocumentValue): SectionChanges {
  // Most edits are in one place, so the sections before and after it are the same objects.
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

/**
 * The changes between two values, with the section above each changed one: others may have joined the two by the time
 * the changes are applied.
 */
export function describeLastingChanges(a: DocumentValue, b: DocumentValue): SectionChanges {
  const changes = describeSectionChanges(a, b);
  const changed = new Set(changes.ids);
  const isAbove = ({ id }: DocumentSection, index: number, all: readonly DocumentSection[]) =>
    !changed.has(id) && changed.has(all[index + 1]?.id ?? "");
  const above = byId([a, b].flatMap(({ sections }) => sections.filter(isAbove)));
  const withAbove = (side: ChangedSide) => ({ ...side, sections: [...side.sections, ...above.values()] });
  const ids = [...changes.ids, ...above.keys()];
  return { ...changes, ids, before: withAbove(changes.before), after: withAbove(changes.after) };
}

/**
 * Combines an entry of the target with its change. `before` is undefined if both sides have added it, `after` if it was
 * deleted.
 */
type Combine<T> = (target: T, before: T | undefined, after: T | undefined) => readonly T[];

/**
 * Applies changes to a list of sections or items. Existing entries keep their position; new ones are inserted before
 * their next neighbor.
 */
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
  const neighbors = byId(kept);
  const added = new Map<string | undefined, T[]>();
  let next: string | undefined;
  for (const id of order.toReversed()) {
    const entry = changed.get(id);
    // Entries that others have deleted stay deleted.
    const isMissing = entry && !present.has(id);
    const isNew = isMissing && !old.has(id);
    if (isMissing && !isNew && !sameEntry(old.get(id), entry)) skip();
    if (!isNew) next = neighbors.has(id) ? id : next;
    else if (added.has(next)) added.get(next)!.push(entry);
    else added.set(next, [entry]);
  }
  const addedBefore = (id?: string) => added.get(id)?.toReversed() ?? [];
  return [...kept.flatMap((entry) => [...addedBefore(entry.id), entry]), ...addedBefore()];
}

/** The common parts of two texts, used as the base if their common version is unknown */
function sharedText(a: string, b: string): string {
  const { end, start } = commonEnds(a, b);
  return a.slice(0, start) + a.slice(a.length - end);
}

/**
 * Applies the change from `before` to `after` to `target`. Returns undefined if others have rewritten the same words and
 * their version stays.
 */
function joinText(before: string, after: string, target: string, purpose: ChangePurpose): string | undefined {
  const { isRewritten, text } = mergeTextVersions(before, after, target, [], " ");
  return isRewritten && purpose === "history" ? undefined : text;
}

/** The rules for one purpose. `skip` is called for changes that can't be applied; `keepsAll` ignores deletions. */
function combining(purpose: ChangePurpose, skip: () => void, keepsAll: boolean): Combine<DocumentSection> {
  /** Keeps both versions if they can't be merged. */
  const both = (target: DocumentSection, after: DocumentSection | undefined): readonly DocumentSection[] => {
    const isBlank = (section: DocumentSection) => "text" in section && !section.text.trim();
    if (purpose === "history" || !after) {
      skip();
      return [target];
    }
    if (isBlank(after)) return [target];
    return isBlank(target) ? [after] : [after, { ...target, id: newDocumentId() }];
  };

  /** Merges the texts of two items or sections with the same id. */
  const text = <T extends DocumentListItem | DocumentTextSection>(
    target: T,
    before: T | undefined,
    after: T | undefined,
    rest: (target: T, before: T | undefined, after: T) => T,
  ): readonly T[] => {
    const base = before?.text ?? sharedText(after!.text, target.text);
    const merged = joinText(base, after?.text ?? "", target.text, purpose);
    if (merged === undefined) {
      skip();
      return [target];
    }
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
    // Each side has deleted the items that the other has kept, but nobody has deleted the list itself.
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
    return both(target, after);
  });
}

/**
 * Applies the changes to `target`, towards the named side: "before" undoes them. Text that others have written in the
 * same sections stays. The result may have no sections.
 */
export function applySectionChanges(
  target: DocumentValue,
  changes: SectionChanges,
  side: "before" | "after",
  purpose: ChangePurpose = "history",
): DocumentValue {
  const to = changes[side];
  const from = changes[side === "after" ? "before" : "after"];
  const title = joinText(from.title, to.title, target.title, purpose);
  let isPartial = title === undefined;
  const skip = () => {
    isPartial = true;
  };
  const [own, present] = [new Set(changes.ids), byId(target.sections)];
  /** All sections of a side. Those that it hasn't changed are the same in the target. */
  const whole = ({ order, sections }: ChangedSide) => {
    const changed = byId(sections);
    return order.flatMap((id) => (own.has(id) ? changed : present).get(id) ?? []);
  };
  const versions = mergeMovedText([whole(from), whole(to), target.sections], purpose === "history");
  const change = (keepsAll: boolean) => {
    const combine = combining(purpose, skip, keepsAll);
    return changeEntries(versions[2], versions[0], versions[1], to.order, combine, skip);
  };
  let sections = change(false);
  // Text removed from one section may be missing in another one that couldn't be changed, for example after splitting a
  // paragraph. Repeat without deletions.
  if (isPartial && purpose === "history") sections = change(true);
  return { title: title ?? target.title, sections };
}

/** Applies the changes made here since `base` to the server's current version. */
export function mergeDocumentValues(base: DocumentValue, local: DocumentValue, remote: DocumentValue): DocumentValue {
  const sections = mergeMovedText([base.sections, local.sections, remote.sections]);
  const [before, after, target] = [base, local, remote].map(({ title }, index) => ({
    title,
    sections: sections[index]!,
  }));
  const merged = applySectionChanges(target!, describeSectionChanges(before!, after!), "after", "merge");
  return merged.sections.length ? merged : cloneDocumentValue(remote);
}
