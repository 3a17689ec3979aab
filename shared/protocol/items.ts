/** The procedures and events of the bookmark tree. */
import type { StackRecord } from "../bookmarks/index.ts";
import { answers, type Flag } from "./answer.ts";
import {
  cursor,
  encoded,
  flag,
  folder,
  imported,
  integers,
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
} from "./fields.ts";
import type { BookmarkImportChunkResult } from "./imported-item.ts";
import { writes } from "./procedure.ts";

/**
 * The fields of an item that `modify` can change. On encrypted accounts, these texts are transferred and stored
 * encrypted.
 */
export const EDITABLE_FIELDS = [
  "nickname",
  "title",
  "keywords",
  "description",
  "tags",
  "notes",
  "phone",
  "email",
  "links",
  "value",
  "wordcloud",
] as const satisfies readonly (keyof StackRecord)[];
export type EditableField = (typeof EDITABLE_FIELDS)[number];

interface OfItem {
  table: "stack";
  stack_id: Num;
  data_type?: "folder" | "link" | "document";
}

/** The item's place and the id of its folder. When an item is moved into another folder, this is the previous one. */
interface Placed extends OfItem {
  parent_id: Num;
}

/** Events of items. The log adds `seq` and `sync_id`. */
export type ItemEvent =
  | (Placed & {
      event_action: "add";
      key: "order_id";
      value: Num;
      /** The new item, or null if the server only announces it */
      stack: StackRecord | null;
    })
  | (Placed & { event_action: "edit"; key: EditableField | "icon" | "web_data_id" | "ete_index"; value: unknown })
  | (Placed & { event_action: "move"; key: "order_id" | "parent_id"; value: Num })
  | (Placed & { event_action: "remove" })
  | (OfItem & { event_action: "reminder"; key: "set" | "cancel" | "dismiss"; value?: unknown });

/** The new item as it is posted. On encrypted accounts, the texts are encrypted. */
const newItem = {
  parent_id: folder,
  /** By default the item is added at the end */
  order_id: optional(place),
  /** True for links, false for folders */
  is_url: flag,
  /** Whether the texts are encrypted */
  is_ete: optional(flag),
  /** The generation of the key with which they are encrypted */
  ete_index: optional(whole),
  /** The public collection that a link leads to, or "" */
  webfeed_source: optional(text()),
  nickname: text(),
  /** The user has written the title, so the title of the web page never replaces it */
  titled: optional(flag),
  description: optional(text()),
  tags: optional(text()),
  notes: optional(text()),
  /** The bytes of the icon in Base64, without the start of a data URL, or "" */
  faviconBase64: optional(text(4 * 1024 * 1024)),
  faviconFormat: optional(text()),
  /** The address of a link. For folders it is ignored, and may contain the title. */
  value: encoded,
};

const writers = ["owner", "writer"] as const;

/** The maximum length of a list of a hundred thousand places */
const MANY_PLACES = 700_000;

export const items = {
  /** Returns the new item with all its fields. */
  new: writes(writers, newItem, answers<StackRecord>()),
  /**
   * Adds several folders, each inside the previous one, and the item in the last. `order_id` is the place of the first
   * folder.
   */
  new_with_folder: writes(
    writers,
    {
      ...newItem,
      /** The titles of the folders, outermost first */
      folder_nicknames: names,
      /** The title of the first folder */
      folder_nickname: optional(text()),
    },
    answers<{
      /** The new folders, outermost first. Each one contains the next. */
      folders: StackRecord[];
      /** The new item in the last folder */
      bookmark: StackRecord;
    }>(),
  ),
  /** Adds a web page that the browser extension has read, as a link. Returns the new item with all its fields. */
  new_from_extension: writes(
    writers,
    {
      parent_id: folder,
      order_id: optional(place),
      is_ete: optional(flag),
      ete_index: optional(whole),
      title: encoded,
      url: encoded,
      /** Words from the page, separated by commas */
      text: optional(encoded),
      metaDescription: optional(encoded),
      metaKeywords: optional(encoded),
      faviconBase64: newItem.faviconBase64,
      faviconFormat: newItem.faviconFormat,
    },
    answers<StackRecord>(),
  ),
  /**
   * Adds a batch of items from a bookmark file, either all of them or none. The first batch starts at the end of the
   * root, each further one where the last answer says.
   */
  import_bookmarks: writes(
    ["owner"],
    {
      chunk: imported,
      parents: integers,
      orders: integers,
      level: whole,
      last_stack: whole,
      /** Whether the texts are encrypted */
      is_ete: optional(flag),
      /** The generation of the key with which they are encrypted */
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
      /** The value comes from the web page instead of the user */
      private_proxy: optional(flag),
      /** The generation of the key with which the value is encrypted, which must be the item's own */
      ete_index: optional(whole),
      /**
       * The last event that the page has merged into the text. Sent if the value must not replace newer edits, such as
       * those of others in notes.
       */
      known: optional(cursor),
    },
    answers<{
      /** Sent after a change of the address, which has its own site data. The page has to update its record. */
      web_data_id?: number;
      /** Nothing was saved, because the text was edited after the event in `known`. Merge both texts and save again. */
      is_overtaken?: "true";
    }>(),
  ),
  /** Changes a link's web address to "https" or "http", and nothing else. The server doesn't contact the site. */
  set_url_protocol: writes(
    writers,
    { stack_id: item, protocol: oneOf(["http", "https"]) },
    answers<{
      /** "false" if the link has no web address. It isn't changed then. */
      is_web_address: Flag;
      /** The fields of the link that have changed */
      applied: Partial<Pick<StackRecord, "value" | "web_data_id">>;
      /** The current address */
      value: string;
    }>(),
  ),
  /** `order_id` is the final place, counted without the item itself. */
  move: writes(writers, { stack_id: item, parent_id: folder, order_id: place }),
  /**
   * Moves items into a folder, one after the other. `order_id` is the final place of the first one. Deleted items are
   * ignored.
   */
  multi_move: writes(writers, {
    parent_id: folder,
    stack_ids: itemIds,
    order_id: place,
    /** The places in the page, separated by commas. They can be derived from `order_id`. */
    stack_orders: optional(text(MANY_PLACES)),
  }),
  /**
   * Copies items with everything below them into a folder, one after the other in the order of the originals, starting
   * at `order_id`. Copies in the quick bar remember their original.
   */
  duplicate: writes(
    writers,
    {
      parent_id: folder,
      stack_ids: itemIds,
      order_id: place,
      /** A JSON list of the public collections that may contain the items that don't belong to the account */
      webfeed_sources: optional(json),
    },
    /** The copies, followed by everything below them, with each folder before its contents */
    answers<{ stacks: StackRecord[] }>(),
  ),
  /** Removes items and everything below them. */
  remove: writes(writers, { stack_id: itemIds }, answers<{ removed: number[] }>()),
  /** Removes everything, including the quick bar. */
  delete_all_bookmarks: writes(["owner"], {}, answers<{ removed: number[] }>()),
  /** Changes the places of items in a folder. `saved` contains the ids that have been placed, separated by commas. */
  save_order: writes(writers, { orders }, answers<{ saved: string }>()),
};
