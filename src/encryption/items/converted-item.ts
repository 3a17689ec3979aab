/** What leaves the page of an item whose texts are sealed anew, or opened for good: chosen fields, never the record. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { LINK, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { type ConvertedItem, EDITABLE_FIELDS } from "../../../shared/protocol/index.ts";
import { sealPost } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";

/** An open item as the account stores it now: sealed with its current key, or plain where it has none. */
export async function convertedItem(record: StackRecord): Promise<ConvertedItem> {
  const { ete_index = 0, icon = "", stack_id } = record;
  // Somebody's collection looks like a folder once it is open here. The account has a link to it.
  const is_url = record.webfeed_source ? LINK : record.is_url;
  const isDocument = is_url === TEXT_DOCUMENT;
  const note = await encryptionHooks.openReminderNote?.(stack_id);
  const names = EDITABLE_FIELDS.filter((name) => record[name] && !(isDocument && name === "value"));
  const texts = Object.fromEntries(names.map((name) => [name, String(record[name])]));
  const { fields } = await sealPost<string>({ ...texts, ...(note !== undefined && { reminder_note: note }) });
  const item: ConvertedItem = { stack_id, is_url, icon, ete_index, ...fields };
  if (!isDocument) return item;
  const { convertTextContent } = encryptionHooks;
  if (!convertTextContent) throw new Error("Nothing in this page can convert text documents.");
  const { content, nickname } = await convertTextContent(record);
  return { ...item, nickname, text_content: content };
}
