/** Leaves out of a save what others are editing. */
import { TITLE_LOCK } from "../../../shared/protocol/index.ts";
import {
  applySectionChanges,
  type ChangedSide,
  type DocumentValue,
  describeSectionChanges,
  withMovedText,
} from "../model/index.ts";
import type { SectionLocks } from "./open-document.ts";

/** The value without changes to sections that others have locked. `saved` is the value before all changes. */
export async function withoutLocked(
  value: DocumentValue,
  saved: DocumentValue,
  locks: SectionLocks,
): Promise<DocumentValue> {
  const changes = describeSectionChanges(saved, value);
  const keys = [...changes.ids, ...(changes.titleChanged ? [TITLE_LOCK] : [])];
  const locked = await locks.claim(keys);
  if (!locked.length) return value;
  // Text that was moved out of a locked section would otherwise be saved twice.
  const taken = withMovedText(locked, saved.sections, value.sections);
  const title = taken.has(TITLE_LOCK) ? saved.title : value.title;
  const ofOthers = ({ order, sections }: ChangedSide) => ({
    ...{ order, title: value.title },
    sections: sections.filter(({ id }) => taken.has(id)),
  });
  const theirs = { ...changes, before: ofOthers(changes.before), after: ofOthers(changes.after) };
  return { title, sections: applySectionChanges(value, theirs, "before").sections };
}
