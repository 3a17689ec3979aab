/** Encrypts items that came into an encrypted account as plain text, such as copies. */
import { locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ConvertedItem } from "../../../shared/protocol/index.ts";
import { type CallOptions, callProcedure, createReadGuard } from "../../server/requests/index.ts";
import { AppState, account } from "../../server/state/index.ts";
import { convertItemIcon } from "../conversion/icon-conversion.ts";
import { convertedItem } from "./converted-item.ts";

/** Makes the server store a plain item encrypted, then its icon. */
export async function sealPlainItem(record: StackRecord): Promise<void> {
  const { ete_index = 0 } = AppState.bookmarks;
  await storeSealedItems([await convertedItem(record)], ete_index, { sync: "user" });
  record.ete_index = ete_index;
  if (record.icon.startsWith("!")) record.icon = (await convertItemIcon(record)).icon;
}

/**
 * Makes the server store items that were encrypted with the key of one generation. Resolves with the ids of the stored
 * ones. Their icons have a leading "!" until they are encrypted as well.
 */
export async function storeSealedItems(
  items: readonly ConvertedItem[],
  ete_index: number,
  options: CallOptions,
): Promise<ReadonlySet<number>> {
  const post = { chunk: JSON.stringify(items), ete_index };
  const posted = callProcedure("encryptCopiedItems", post, { ...options, appliesEvents: true });
  const { saved } = await createReadGuard().waitView(posted);
  const stored = new Set(Array.isArray(saved) ? saved.map(Number) : []);
  for (const { stack_id } of items) {
    const record = stored.has(stack_id) && locateStackItem(account.stack, stack_id)?.item;
    if (!record) continue;
    record.ete_index = ete_index;
    if (record.icon && !record.icon.startsWith("!")) record.icon = `!${record.icon}`;
  }
  return stored;
}
