/** The texts of reminders while their account is encrypted, decrypted or gets another key */
import { malformed, tooLong } from "../call/index.ts";
import type { AttachedTexts } from "../encryption/index.ts";
import { isSealedText } from "../items/index.ts";

const COLUMNS = ["reminder_id", "account", "stack_id", "remind_at", "created", "label", "note", "note_ete_index"];

/**
 * Only the reminders of the item's own account. Visitors may have reminders for it too, whose texts stay as they are.
 */
const OF_OWNER = "stack_id = ? AND account = (SELECT account FROM stack WHERE stack.stack_id = reminder.stack_id)";

export const reminderTexts: AttachedTexts = {
  countRemaining: (database, account, generation) =>
    database.one<{ count: number }>(
      `SELECT count(*) AS count FROM reminder JOIN stack USING (stack_id, account)
       WHERE account = ? AND (note <> '' AND note_ete_index <> ? OR ? AND label <> '')`,
      account,
      generation,
      generation,
    )!.count,

  hasUnreachableTexts: (database, account) =>
    database.one(
      `SELECT 1 FROM reminder JOIN stack USING (stack_id)
       WHERE reminder.account = ?1 AND stack.account <> ?1 AND note <> '' AND note_ete_index = 0`,
      account,
    ) !== undefined,

  keepOriginal(database, stackId) {
    database.run(
      `INSERT OR IGNORE INTO reminder_original (${COLUMNS}) SELECT ${COLUMNS} FROM reminder WHERE ${OF_OWNER}`,
      stackId,
    );
  },

  convert(database, { reminder_note: note, stack_id }, generation) {
    const stored = database.one<{ reminder_id: number; note: string }>(
      `SELECT reminder_id, note FROM reminder WHERE ${OF_OWNER}`,
      stack_id,
    );
    if (!stored) return;
    // A missing text means that the request is incomplete.
    if (stored.note ? !note || (generation > 0 && !isSealedText(note)) : note) throw malformed();
    if ((note ?? "").length > 65_535) throw tooLong();
    database.run(
      "UPDATE reminder SET note = ?, note_ete_index = ?, label = iif(?, '', label) WHERE reminder_id = ?",
      note ?? "",
      note ? generation : 0,
      generation,
      stored.reminder_id,
    );
  },

  end(database, account, outcome) {
    if (outcome === "rolled_back") {
      database.run(
        `INSERT OR REPLACE INTO reminder (${COLUMNS}) SELECT ${COLUMNS} FROM reminder_original
         WHERE account = ? AND stack_id IN (SELECT stack_id FROM stack)`,
        account,
      );
    } else if (database.one("SELECT 1 FROM account WHERE id = ? AND ete_index <> 0", account)) {
      // The account's pages can't encrypt texts about items in other users' collections, because they can't reach them.
      database.run(
        "UPDATE reminder SET label = '', note = '', note_ete_index = 0 WHERE account = ? AND note_ete_index = 0",
        account,
      );
      database.run("UPDATE notification SET text = '' WHERE account = ? AND target LIKE '#task/r/%'", account);
      // Visitors keep their own notes, but not the title of the item.
      database.run(
        "UPDATE reminder SET label = '' WHERE (SELECT account FROM stack WHERE stack.stack_id = reminder.stack_id) = ?",
        account,
      );
    }
    database.run("DELETE FROM reminder_original WHERE account = ?", account);
  },
};
