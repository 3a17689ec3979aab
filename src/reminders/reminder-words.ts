/** The texts of reminders: their bookmark's title, and a note, which an encrypted account never sends as plain text */
import { isYes } from "../../shared/protocol/index.ts";
import {
  account,
  isPublicPage,
  isSealedAccount,
  openSealed,
  type ReminderRecord,
  sealPost,
} from "../server/state/index.ts";

/** A collection's visitor may have an encrypted account, whose key isn't available on this page. */
export function canWriteNotes(): boolean {
  return !(isPublicPage() && isYes(account.user?.encrypted));
}

/** The title, shortened to the maximum length */
export function labelToSend(title: string | undefined): string {
  return isSealedAccount() || !canWriteNotes() ? "" : (title ?? "");
}

/** The fields for sending a note; none if it is empty */
export async function noteToSend(note: string | undefined): Promise<{ note?: string; note_ete_index?: number }> {
  const text = note?.trim();
  if (!text || !canWriteNotes()) return {};
  const { ete_index, fields } = await sealPost({ note: text });
  return { ...fields, note_ete_index: ete_index };
}

/** The note of a reminder; "" if there is none or it can't be decrypted */
export async function readReminderNote(
  record: Pick<ReminderRecord, "note" | "note_ete_index"> | undefined,
): Promise<string> {
  const { note = "", note_ete_index: generation = 0 } = record ?? {};
  if (!note || !generation) return note;
  try {
    return String((await openSealed(note, generation)) ?? "");
  } catch (error) {
    console.warn("The note of a reminder could not be decrypted.", error);
    return "";
  }
}
