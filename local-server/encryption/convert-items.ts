/** Stores items whose texts a page has encrypted with another key or decrypted. */
import { LINK, type StackKind } from "../../shared/bookmarks/index.ts";
import { type ConvertedItem, EDITABLE_FIELDS, type EditableField } from "../../shared/protocol/index.ts";
import type { Account } from "../access/index.ts";
import { type AccountCall, malformed } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { editItem, findItem, MIN_SEALED_LENGTH, requireStorable, sealedFieldsOf } from "../items/index.ts";
import { hasPicture } from "../pictures/index.ts";
import type { Change } from "../write/index.ts";
import type { AttachedTexts } from "./attached-texts.ts";
import { outdatedTreeRefusal } from "./conversion.ts";
import { keepOriginal } from "./originals.ts";

interface StoredItem extends Record<EditableField, string> {
  is_url: StackKind;
  icon: string;
  ete_index: number;
  web_data_id: number;
}

/** Refuses texts that can't replace the stored ones, for example because some are missing. */
function requireAllTexts(stored: Record<EditableField, string>, generation: number, texts: Partial<StoredItem>): void {
  const least = generation ? MIN_SEALED_LENGTH : 1;
  for (const [field, text] of Object.entries(texts) as [EditableField, string][]) {
    // A missing text means that the request is incomplete.
    if (!text && (stored[field] ?? "").length >= least) throw malformed();
  }
}

/** Marks an icon for its own conversion. If the picture no longer exists, there is nothing to convert. */
function waitingIcon(database: Database, icon: string): string {
  return icon && hasPicture(database, icon) ? `!${icon.replace(/^!/, "")}` : "";
}

function textsOf(item: ConvertedItem): Partial<Record<EditableField, string>> {
  return Object.fromEntries(sealedFieldsOf(item).map((field) => [field, item[field] ?? ""]));
}

/**
 * Stores an item that a page has converted to the account's current generation, within the transaction. Returns how
 * many items and icons this completes: 0 if another window has already done it, or the item was deleted.
 */
export function convertItem(
  call: Pick<AccountCall, "database">,
  account: Account,
  item: ConvertedItem,
  attached: readonly AttachedTexts[],
): number {
  const { database } = call;
  const { ete_index: generation } = account;
  const stored = database.one<StoredItem>(
    `SELECT ${EDITABLE_FIELDS}, is_url, icon, ete_index, web_data_id FROM stack WHERE stack_id = ? AND account = ?`,
    item.stack_id,
    account.id,
  );
  if (!stored || stored.ete_index === generation) return 0;
  if (item.is_url !== stored.is_url || item.ete_index !== stored.ete_index) throw outdatedTreeRefusal(call, account);
  const texts = textsOf(item);
  requireAllTexts(stored, stored.ete_index, texts);
  requireStorable(texts, { is_url: stored.is_url, ete_index: generation });

  keepOriginal(database, item.stack_id);
  for (const kind of attached) {
    kind.keepOriginal(database, item.stack_id);
    kind.convert(database, item, generation);
  }
  const icon = waitingIcon(database, stored.icon);
  const isReadable = stored.is_url === LINK && !generation;
  const columns = Object.keys(texts).map((field) => `${field} = ?`);
  database.run(
    `UPDATE stack SET ${columns}, icon = ?, ete_index = ?, web_data_id = ? WHERE stack_id = ?`,
    ...(Object.values(texts) as string[]),
    icon,
    generation,
    // The web pages of links without a number are never read.
    isReadable ? stored.web_data_id || 1 : stored.web_data_id,
    item.stack_id,
  );
  return stored.icon && !icon ? 2 : 1;
}

/**
 * Encrypts items that were added to an encrypted account without its key, such as copies. Other windows receive this as
 * events. Returns the ids of the items that are now encrypted with the account's key.
 */
export function sealCopies(
  change: Change,
  items: readonly ConvertedItem[],
  attached: readonly AttachedTexts[],
): number[] {
  const { account, database } = change;
  const { ete_index } = account;
  const sealed: number[] = [];
  for (const item of items) {
    const stored = findItem(database, account.id, item.stack_id);
    if (!stored) continue;
    sealed.push(item.stack_id);
    if (stored.ete_index === ete_index) continue;
    if (item.ete_index !== stored.ete_index || item.is_url !== stored.is_url)
      throw outdatedTreeRefusal(change, account);
    const texts = textsOf(item);
    requireAllTexts(stored as StoredItem, stored.ete_index ?? 0, texts);
    requireStorable(texts, { is_url: stored.is_url, ete_index });
    for (const kind of attached) kind.convert(database, item, ete_index);
    const columns = Object.keys(texts).map((field) => `${field} = ?, `);
    database.run(
      `UPDATE stack SET ${columns.join("")}icon = ? WHERE stack_id = ?`,
      ...(Object.values(texts) as string[]),
      waitingIcon(database, stored.icon),
      item.stack_id,
    );
    // Windows in which the item is open already have its texts, and only need to know their new generation.
    editItem(change, stored, { ete_index });
  }
  // The log also contains their plain text, from which other windows learn how the items were added.
  database.run(
    `UPDATE event SET body = json_set(body, '$.stack', json((SELECT record FROM stack WHERE stack_id = body ->> '$.stack_id')))
     WHERE account = ? AND body ->> '$.event_action' = 'add' AND body ->> '$.stack_id' IN (SELECT value FROM json_each(?))
       AND body ->> '$.stack.ete_index' <> ?`,
    account.id,
    JSON.stringify(sealed),
    ete_index,
  );
  return sealed;
}
