/** How a conversion ends: completed or canceled, without leaving traces of data that is now encrypted */
import { ENCRYPTION_CHANGE } from "../../shared/protocol/index.ts";
import { deleteCollectionTexts, sharesEvent } from "../access/index.ts";
import type { Database } from "../database/index.ts";
import { dropUnusedPictures, pictureNameOf, picturesOf } from "../pictures/index.ts";
import { type Change, forgetAnswers } from "../write/index.ts";
import type { AttachedTexts } from "./attached-texts.ts";
import type { Conversion } from "./conversion.ts";
import { forgetOriginals, restoreOriginals } from "./originals.ts";

/** The names of pictures that a query returns as icons */
function picturesIn(database: Database, sql: string, ...values: number[]): string[] {
  return database
    .all<{ icon: string | null }>(sql, ...values)
    .flatMap(({ icon }) => (icon ? [pictureNameOf(icon)] : []));
}

/** Everything has been converted: deletes the originals, and the plain text in the account's log. */
export function complete(change: Change, { switched }: Conversion, attached: readonly AttachedTexts[]): void {
  const { account, database, now } = change;
  const { ete_index: generation, id } = account;
  const pictures = [
    ...picturesIn(database, "SELECT DISTINCT icon FROM original WHERE account = ?", id),
    ...picturesIn(database, "SELECT site_data.icon FROM site_data JOIN stack USING (stack_id) WHERE account = ?", id),
    ...picturesIn(
      database,
      `SELECT DISTINCT iif(body ->> '$.key' = 'icon', body ->> '$.value', body ->> '$.stack.icon') AS icon
       FROM event WHERE account = ? AND seq <= ?`,
      id,
      switched,
    ),
  ];
  forgetOriginals(database, id);
  if (generation) {
    // No collection is published by now, and their remaining data contains the names of folders.
    pictures.push(...picturesOf(database, id));
    if (deleteCollectionTexts(database, id)) change.log(sharesEvent(database, id));
    database.run("DELETE FROM site_data WHERE stack_id IN (SELECT stack_id FROM stack WHERE account = ?)", id);
    forgetAnswers(database, id);
  }
  dropUnusedPictures(database, pictures);
  database.run(
    "UPDATE account SET key_check_old = '', converting = 0, key_changed = ? WHERE id = ?",
    generation ? now : 0,
    id,
  );
  end(change, "completed", generation, attached);
  // Pages that haven't seen the switch have to reload, because these events no longer fit the current tree. They are
  // deleted last, because the final event takes its number from them.
  database.run("DELETE FROM event WHERE account = ? AND seq <= ?", id, switched);
}

/** Restores everything as it was before the change. */
export function rollBack(change: Change, conversion: Conversion, attached: readonly AttachedTexts[]): void {
  const { account, database } = change;
  const { source_ete_index: generation, source_key_check } = conversion;
  const pictures = picturesIn(
    database,
    "SELECT DISTINCT stack.icon FROM stack JOIN original USING (stack_id) WHERE original.account = ?",
    account.id,
  );
  restoreOriginals(database, account.id);
  forgetOriginals(database, account.id);
  dropUnusedPictures(database, pictures);
  database.run(
    "UPDATE account SET key_check = ?, ete_index = ?, key_check_old = '', converting = 0 WHERE id = ?",
    source_key_check,
    generation,
    account.id,
  );
  end(change, "rolled_back", generation, attached);
}

function end(
  change: Change,
  outcome: "completed" | "rolled_back",
  generation: number,
  attached: readonly AttachedTexts[],
): void {
  const { account, database } = change;
  for (const kind of attached) kind.end(database, account.id, outcome);
  database.run(
    "UPDATE conversion SET phase = 'done', outcome = ?, source_key_check = '', leaves_traces = ? WHERE account = ?",
    outcome,
    generation ? 1 : 0,
    account.id,
  );
  change.log({
    table: "users",
    event_action: account.ete_index ? "add" : "remove",
    key: "encryption",
    value: outcome === "completed" ? ENCRYPTION_CHANGE.finish : ENCRYPTION_CHANGE.reload,
  });
}

/**
 * Erases plain text of encrypted data from unused parts of the files. If that fails or is interrupted, the next start
 * repeats it.
 */
export async function eraseDeletedPlainText(database: Database): Promise<void> {
  if (!database.one("SELECT 1 FROM conversion WHERE leaves_traces")) return;
  try {
    await database.eraseDeletedData();
    database.run("UPDATE conversion SET leaves_traces = 0 WHERE leaves_traces");
  } catch (error) {
    console.error("Plain texts of an encrypted account may still be in the database files.", error);
  }
}
