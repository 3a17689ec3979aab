/** Converts the text of documents when the account's encryption changes. */
import { TEXT_DOCUMENT } from "../../shared/bookmarks/index.ts";
import { malformed } from "../call/index.ts";
import type { AttachedTexts } from "../encryption/index.ts";
import { fieldsOf, oldBody, rowBody } from "./document-patch.ts";
import { documentConflict, findDocument } from "./stored-document.ts";

const COLUMNS = ["stack_id", "revision", "title_revision", "structure_revision", "sections", "body", "secret"];
const ROW_COLUMNS = ["stack_id", "id", "section", "revision", "size", "body"];

export const documentTexts: AttachedTexts = {
  // The texts have the same generation as their items, which are counted already.
  countRemaining: () => 0,

  keepOriginal(database, stackId) {
    const { changes } = database.run(
      `INSERT OR IGNORE INTO document_original (account, ${COLUMNS})
       SELECT account, ${COLUMNS.map((column) => `document.${column}`)} FROM document JOIN stack USING (stack_id)
       WHERE stack_id = ?`,
      stackId,
    );
    if (!changes) return;
    database.run(
      `INSERT INTO document_row_original (${ROW_COLUMNS}) SELECT ${ROW_COLUMNS} FROM document_row WHERE stack_id = ?`,
      stackId,
    );
  },

  convert(database, { ete_index, is_url, stack_id, text_content }, generation) {
    const stored = is_url === TEXT_DOCUMENT && findDocument(database, stack_id);
    if (!stored) return;
    const { body, chunks, ete_index: loadedIndex, revision } = fieldsOf(text_content);
    // A missing field means that the request is incomplete.
    if (revision === undefined) throw malformed();
    // The document was changed after the page had loaded it.
    if (Number(revision) !== stored.revision || Number(loadedIndex) !== ete_index) throw documentConflict();
    const isSealed = generation !== 0;
    if (stored.body !== null) {
      database.run("UPDATE document SET body = ? WHERE stack_id = ?", oldBody(body, isSealed), stack_id);
      return;
    }
    const rows = Array.isArray(chunks) ? chunks.map(fieldsOf) : [];
    for (const row of rows) {
      const { changes } = database.run(
        "UPDATE document_row SET body = ? WHERE stack_id = ? AND id = ?",
        rowBody(row["body"], isSealed),
        stack_id,
        String(row["id"]),
      );
      if (!changes) throw malformed();
    }
    const { count } = database.one<{ count: number }>(
      "SELECT count(*) AS count FROM document_row WHERE stack_id = ?",
      stack_id,
    )!;
    if (new Set(rows.map(({ id }) => id)).size !== count) throw malformed();
  },

  end(database, account, outcome) {
    if (outcome === "rolled_back") {
      // Rows that still exist keep their revisions, because pages know them.
      database.run(
        `INSERT OR IGNORE INTO document (${COLUMNS}) SELECT ${COLUMNS} FROM document_original WHERE account = ?`,
        account,
      );
      database.run(
        `UPDATE document SET body = original.body FROM document_original AS original
         WHERE original.stack_id = document.stack_id AND account = ?`,
        account,
      );
      database.run(
        `INSERT OR REPLACE INTO document_row (${ROW_COLUMNS})
         SELECT ${ROW_COLUMNS.map((column) => `kept.${column}`)}
         FROM document_row_original AS kept JOIN document_original USING (stack_id) WHERE account = ?`,
        account,
      );
    }
    database.run("DELETE FROM document_original WHERE account = ?", account);
  },
};
