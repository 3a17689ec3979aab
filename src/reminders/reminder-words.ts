/** What reminders say: their bookmark's title and a note, which an encrypted account never sends in the clear. */
import { isYes } from "../../shared/protocol/index.ts";
import {
  account,
  isPublicPage,
  isSealedAccount,
  openSealed,
  type ReminderRecord,
  sealPost,
} from "../server/state/index.ts";

/** Visitors of a collection may have an encrypted account, whose key its page hasn't got. */
export function canWriteNotes(): boolean {
  return !(isPublicPage() && isYes(account.user?.encrypted));
}

/** The title as it may be stored. */
export function labelToSend(title: string | undefined): string {
  return isSealedAccount() || !canWriteNotes() ? "" : (title ?? "");
}

/** The fields of a post for a note; none for an empty one. */
export async function noteToSend(note: string | undefined): Promise<{ note?: string; note_ete_index?: number }> {
  const text = note?.trim();
  if (!text || !canWriteNotes()) return {};
  const { ete_index, fields } = await sealPost({ note: text });
  return { ...fields, note_ete_index: ete_index };
}

/** The note of a reminder; "" when there is none that can be read. */
export async function readReminderNote(
  record: Pick<ReminderRecord, "note" | "note_ete_index"> | undefined,
): Promise<string> {
  const { note = "", note_ete_index: generation = 0 } = record ?? {};
  if (!note || !generation) return note;
  try {
    return String((await openSealed(note, generation)) ?? "");
  } catch (error) {
    console.warn("The note of a reminder could not be opened.", error);
    return "";
  }
}
