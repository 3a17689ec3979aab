/** Leaves out of a save what others are editing. */
import { TITLE_LOCK } from "../../../shared/protocol/index.ts";
import { type DocumentValue, describeSectionChanges, withoutChangesIn } from "../model/index.ts";
import type { SectionLocks } from "./open-document.ts";

/** The value without changes to sections that others have locked. `saved` is the value before all changes. */
export async function withoutLocked(
  value: DocumentValue,
  saved: DocumentValue,
  locks: SectionLocks,
): Promise<DocumentValue> {
  const { ids, titleChanged } = describeSectionChanges(saved, value);
  const locked = await locks.claim([...ids, ...(titleChanged ? [TITLE_LOCK] : [])]);
  return locked.length ? withoutChangesIn(locked, saved, value) : value;
}
