/** The procedures and events of the bookmark tree. */

import type { StackRecord } from "../bookmarks/index.ts";
import { answers, type Flag } from "./answer.ts";
import {
  cursor,
  encoded,
  flag,
  folder,
  imported,
  item,
  items as itemIds,
  json,
  type Num,
  names,
  oneOf,
  optional,
  orders,
  place,
  text,
  whole,
  wholes,
} from "./fields.ts";
import type { BookmarkImportChunkResult } from "./imported-item.ts";
import { writes } from "./procedure.ts";

/** The fields of an item that `modify` changes: its texts, which travel and rest sealed on an encrypted account. */
export const EDITABLE_FIELDS = [
  "nickname",
  "value",
  "description",
  "tags",
  "notes",
  "title",
  "keywords",
  "wordcloud",
  "phone",
  "email",
  "links",
] as const satisfies readonly (keyof StackRecord)[];
export type EditableField = (typeof EDITABLE_FIELDS)[number];

interface OfItem {
  table: "stack";
  stack_id: Num;
  data_type?: "folder" | "link" | "document";
}

/** Its place and its folder's id; of a move into another folder, the folder that it has left. */
interface Placed extends OfItem {
  parent_id: Num;
}

/** What happens to items. `seq` and `sync_id` come with the log. */
export type ItemEvent =
  | (Placed & {
      event_action: "add";
      key: "order_id";
      value: Num;
      /** The new item, or null when the server announces it without its record. */
      stack: StackRecord | null;
    })
  | (Placed & { event_action: "edit"; key: EditableField | "icon" | "web_data_id" | "ete_index"; value: unknown })
  | (Placed & { event_action: "move"; key: "order_id" | "parent_id"; value: Num })
  | (Placed & { event_action: "remove" })
  | (OfItem & { event_action: "reminder"; key: "set" | "cancel" | "dismiss"; value?: unknown });

/** The new item as it is posted. On an encrypted account the texts are sealed. */
const newItem = {
  parent_id: folder,
  /** Without one the item goes to the end. */
  order_id: optional(place),
  /** Whether it is a link; otherwise it is a folder. */
  is_url: flag,
  /** Whether the texts are sealed. */
  is_ete: optional(flag),
  /** The generation of the key that has sealed them. */
  ete_index: optional(whole),
  /** The public collection that a link leads to, or "". */
  webfeed_source: optional(text()),
  nickname: text(),
  /** The title comes from people: that of the page doesn't take its place. */
  titled: optional(flag),
  description: optional(text()),
  tags: optional(text()),
  notes: optional(text()),
  /** The icon's bytes in Base64, without the head of a data address, or "". */
  faviconBase64: optional(text(4 * 1024 * 1024)),
  faviconFormat: optional(text()),
  /** A link's address. A folder has none; its title may stand here. */
  value: encoded,
};

const writers = ["owner", "writer"] as const;

/** In characters: a hundred thousand places. */
const MANY_PLACES = 700_000;

export const items = {
  /** Answers the new item with all its fields. */
  new: writes(writers, newItem, answers<StackRecord>()),
  /** Adds a chain of folders, each in the one before, and the item in the last. `order_id` is the first folder's place. */
  new_with_folder: writes(
    writers,
    {
      ...newItem,
      /** The folders' titles, the outermost first. */
      folder_nicknames: names,
      /** The first of them. */
      folder_nickname: optional(text()),
    },
    answers<{
      /** The new folders, the outermost first; each holds the next one. */
      folders: StackRecord[];
      /** The new item in the last of them. */
      bookmark: StackRecord;
    }>(),
  ),
  /** Adds a page that the browser's extension has read, as a link. Answers it with all its fields. */
  new_from_extension: writes(
    writers,
    {
      parent_id: folder,
      order_id: optional(place),
      is_ete: optional(flag),
      ete_index: optional(whole),
      title: encoded,
      url: encoded,
      /** Words of the page, with "," between them. */
      text: optional(encoded),
      metaDescription: optional(encoded),
      metaKeywords: optional(encoded),
      faviconBase64: newItem.faviconBase64,
      faviconFormat: newItem.faviconFormat,
    },
    answers<StackRecord>(),
  ),
  /**
   * Adds items of a bookmark file, all or none. The first batch begins at the end of the root, each further one where the last answer
   * says.
   */
  import_bookmarks: writes(
    ["owner"],
    {
      chunk: imported,
      parents: wholes,
      orders: wholes,
      level: whole,
      last_stack: whole,
      /** Whether the texts are sealed. */
      is_ete: optional(flag),
      /** The generation of the key that has sealed them. */
      ete_index: optional(whole),
    },
    answers<{ result: BookmarkImportChunkResult }>(),
  ),
  modify: writes(
    writers,
    {
      stack_id: item,
      name: oneOf(EDITABLE_FIELDS),
      value: encoded,
      /** Page data is saved, not what somebody typed. */
      private_proxy: optional(flag),
      /** The generation of the key that has sealed the value: the item's own. */
      ete_index: optional(whole),
      /** The last event that the page has taken into a text which keeps the words of others. */
      known: optional(cursor),
    },
    answers<{
      /** A changed address has site data of its own: this belongs into the record. */
      web_data_id?: number;
      /** Nothing is changed: the text has been edited after the event that was `known`. Join both, and save again. */
      is_overtaken?: "true";
    }>(),
  ),
  /** Lets a link's web address begin with "https" or "http", and changes nothing else of it. No site is asked. */
  set_url_protocol: writes(
    writers,
    { stack_id: item, protocol: oneOf(["http", "https"]) },
    answers<{
      /** "false": the address is none of the web, and stays. */
      is_web_address: Flag;
      /** The link's fields that have other values now. */
      applied: Partial<Pick<StackRecord, "value" | "web_data_id">>;
      /** The address as it is now. */
      value: string;
    }>(),
  ),
  /** `order_id` is the final place, counted without the item where it stood. */
  move: writes(writers, { stack_id: item, parent_id: folder, order_id: place }),
  /**
   * Moves items into a folder, where they stand one after the other. `order_id` is the place of the first one when all have moved.
   * Items that have gone are left out.
   */
  multi_move: writes(writers, {
    parent_id: folder,
    stack_ids: itemIds,
    order_id: place,
    /** The places that the page has given them, with "," between them. They follow from `order_id`. */
    stack_orders: optional(text(MANY_PLACES)),
  }),
  /**
   * Copies items into a folder, with everything below them. They stand one after the other in the order of their originals, from
   * `order_id` on. A copy on the quick bar remembers its original.
   */
  duplicate: writes(
    writers,
    {
      parent_id: folder,
      stack_ids: itemIds,
      order_id: place,
      /** JSON: the names of public collections in which items may lie that aren't the account's own. */
      webfeed_sources: optional(json),
    },
    /** The copies, then what lies below them, each folder before its contents. */
    answers<{ stacks: StackRecord[] }>(),
  ),
  /** Removes items and everything below them. */
  remove: writes(writers, { stack_id: itemIds }, answers<{ removed: number[] }>()),
  /** Removes everything, the quick bar included. */
  delete_all_bookmarks: writes(["owner"], {}, answers<{ removed: number[] }>()),
  /** Gives items of one folder new places. `saved` holds the ids that have their place, with "," between them. */
  save_order: writes(writers, { orders }, answers<{ saved: string }>()),
};
