/**
 * Items as they were before a conversion changed them. They are kept until its end, so that it can be canceled at any
 * time.
 */
import { EDITABLE_FIELDS } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";

/** The columns that a conversion changes */
const CONVERTED = [...EDITABLE_FIELDS, "icon", "ete_index", "web_data_id"];
const COLUMNS = [
  "stack_id",
  "account",
  "parent_id",
  "order_id",
  "is_url",
  "parse_date",
  "created",
  "titled",
  ...CONVERTED,
];

/** Stores an item's current state, unless an earlier one is already stored. */
export function keepOriginal(database: Database, id: number): void {
  database.run(`INSERT OR IGNORE INTO original (${COLUMNS}) SELECT ${COLUMNS} FROM stack WHERE stack_id = ?`, id);
}

/** Removes an item without contents. Its original can be restored. */
export function skipItem(
  database: Database,
  {
    account,
    order_id,
    parent_id,
    stack_id,
  }: { account: number; order_id: number; parent_id: number; stack_id: number },
): void {
  keepOriginal(database, stack_id);
  database.run(
    `UPDATE original SET parent_id = ?, order_id = ?,
       skipped = 1 + (SELECT count(skipped) FROM original AS other WHERE other.account = original.account)
     WHERE stack_id = ?`,
    parent_id,
    order_id,
    stack_id,
  );
  database.run("DELETE FROM stack WHERE stack_id = ?", stack_id);
  database.run(
    "UPDATE stack SET order_id = order_id - 1 WHERE account = ? AND parent_id = ? AND order_id > ?",
    account,
    parent_id,
    order_id,
  );
}

/** Restores everything. Items can't be moved during a conversion. */
export function restoreOriginals(database: Database, account: number): void {
  const skipped = database.all<{ stack_id: number; parent_id: number; order_id: number }>(
    "SELECT stack_id, parent_id, order_id FROM original WHERE account = ? AND skipped IS NOT NULL ORDER BY skipped DESC",
    account,
  );
  // In reverse order, so that each item finds its old position
  for (const { order_id, parent_id, stack_id } of skipped) {
    database.run(
      "UPDATE stack SET order_id = order_id + 1 WHERE account = ? AND parent_id = ? AND order_id >= ?",
      account,
      parent_id,
      order_id,
    );
    database.run(`INSERT INTO stack (${COLUMNS}) SELECT ${COLUMNS} FROM original WHERE stack_id = ?`, stack_id);
  }
  database.run(
    `UPDATE stack SET ${CONVERTED.map((column) => `${column} = original.${column}`)}
     FROM original WHERE original.stack_id = stack.stack_id AND original.account = ?`,
    account,
  );
}

export function forgetOriginals(database: Database, account: number): void {
  database.run("DELETE FROM original WHERE account = ?", account);
}
