/** The fields that are sent when an item is encrypted again or decrypted: a fixed selection, never the whole record. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { LINK, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { type ConvertedItem, EDITABLE_FIELDS } from "../../../shared/protocol/index.ts";
import { sealPost } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";

/** A decrypted item as the account will store it: encrypted with its current key, or plain if it has none */
export async function convertedItem(record: StackRecord): Promise<ConvertedItem> {
  const { ete_index = 0, icon = "", stack_id } = record;
  // An open collection of another user looks like a folder here, but the account stores a link.
  const is_url = record.webfeed_source ? LINK : record.is_url;
  const isDocument = is_url === TEXT_DOCUMENT;
  const note = await encryptionHooks.decryptReminderNote?.(stack_id);
  const names = EDITABLE_FIELDS.filter((name) => record[name] && !(isDocument && name === "value"));
  const texts = Object.fromEntries(names.map((name) => [name, String(record[name])]));
  const { fields } = await sealPost<string>({ ...texts, ...(note !== undefined && { reminder_note: note }) });
  const item: ConvertedItem = { stack_id, is_url, icon, ete_index, ...fields };
  if (!isDocument) return item;
  const { convertTextContent } = encryptionHooks;
  if (!convertTextContent) throw new Error("This page can't convert text documents.");
  const { content, nickname } = await convertTextContent(record);
  return { ...item, nickname, text_content: content };
}
