/** What a page sends of an item whose texts it has sealed with another key, or opened: this alone, and no whole record. */
import type { StackRecord } from "../bookmarks/index.ts";
import type { EditableField } from "./items.ts";

/** Texts are sealed with the new key, or plain when encryption is turned off. A field that is missing has to be empty on the server. */
export interface ConvertedItem
  extends Partial<Record<EditableField, string>>,
    Pick<StackRecord, "stack_id" | "is_url" | "icon"> {
  /** The generation that the page has found the item in. */
  ete_index: number;
  /** Of a text document: its content, as `convertTextContent` makes it. */
  text_content?: unknown;
  /** Of an item with a reminder: the reminder's note. */
  reminder_note?: string;
}
