/**
 * What a page sends for an item that it has encrypted with another key, or decrypted. The record isn't sent as a whole.
 */
import type { StackRecord } from "../bookmarks/index.ts";
import type { EditableField } from "./items.ts";

/**
 * The texts are encrypted with the new key, or plain if encryption is being turned off. A missing field must be empty
 * on the server.
 */
export interface ConvertedItem
  extends Partial<Record<EditableField, string>>,
    Pick<StackRecord, "stack_id" | "is_url" | "icon"> {
  /** The generation of the key with which the item was encrypted before */
  ete_index: number;
  /** For text documents: the content, as returned by `convertTextContent` */
  text_content?: unknown;
  /** For items with a reminder: its note */
  reminder_note?: string;
}
