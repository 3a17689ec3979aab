/**
 * Finds the differences between two versions of a document, and applies them to a third one. Undo, redo and merging
 * with others' changes all use this, so that no text is lost.
 */
import { type DocumentListItem, type DocumentSection, type DocumentValue, sameEntry } from "./document-value.ts";
import { type MergePurpose, mergeVersions } from "./merge-documents.ts";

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

function byId<T extends { readonly id: string }>(entries: readonly T[]): Map<string, T> {
  return new Map(entries.map((entry) => [entry.id, entry]));
}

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
 * Applies the changes to `target`, towards the named side: "before" undoes them. Text that others have written in the
 * same sections stays. Undoing may leave no sections.
 */
export function applySectionChanges(
  target: DocumentValue,
  changes: SectionChanges,
  side: "before" | "after",
  purpose: MergePurpose = "history",
): DocumentValue {
  const from = changes[side === "after" ? "before" : "after"];
  const own = new Set(changes.ids);
  const itemsOf = (sections: readonly DocumentSection[]) =>
    byId(sections.flatMap((section) => (section.type === "list" ? section.items : [])));
  const [changed, left] = [from.sections, target.sections.filter(({ id }) => own.has(id))].map(itemsOf);
  // Others may have moved items of a changed list to one that wasn't changed.
  const isMoved = ({ id }: DocumentListItem) => changed!.has(id) && !left!.has(id);
  const others = target.sections.map((section) =>
    section.type === "list" && section.items.some(isMoved)
      ? { ...section, items: section.items.filter((item) => !isMoved(item)) }
      : section,
  );
  const present = byId(others);
  /** A whole side. The sections that it hasn't changed are the same in the target. */
  const whole = ({ order, sections, title }: ChangedSide): DocumentValue => {
    const known = byId(sections);
    return { title, sections: order.flatMap((id) => (own.has(id) ? known : present).get(id) ?? []) };
  };
  return mergeVersions(whole(from), whole(changes[side]), target, purpose);
}

/** Applies the changes made here since `base` to the server's current version. */
export function mergeDocumentValues(base: DocumentValue, local: DocumentValue, remote: DocumentValue): DocumentValue {
  return mergeVersions(base, local, remote, "merge");
}
