/** The procedures for adding, editing, moving, deleting and sorting items */
import {
  FOLDER,
  isWebAddress,
  LINK,
  QUICK_BAR_ID,
  replaceUrlProtocol,
  type StackRecord,
} from "../../shared/bookmarks/index.ts";
import type { FieldsOf } from "../../shared/protocol/index.ts";
import { encryptionChanged, type Handlers, malformed, Refusal } from "../call/index.ts";
import { isEditedAfter } from "../log/index.ts";
import { pictureFormat } from "../pictures/index.ts";
import { type Change, write } from "../write/index.ts";
import { copyableItems } from "./copies.ts";
import { storeItemIcon } from "./icons.ts";
import { saveOrigin } from "./quick-bar-origins.ts";
import { requireGeneration } from "./storable.ts";
import {
  type CopyAttached,
  copyItems,
  editItem,
  type ItemFields,
  insertItem,
  moveItem,
  moveItems,
  removeEverything,
  removeItems,
  reorderItems,
  requireItem,
  unknownItem,
} from "./tree.ts";

/**
 * Trims for the test alone, so a value of nothing but spaces is refused with `no_address`, while
 * an accepted address keeps its surrounding spaces. `newItem` calls this for links and `modify`
 * for a changed `value`.
 */
export function requireAddress(address: string): void {
  if (!address.trim()) throw new Refusal({ error: "[[A link needs an address. =lna4t7]]", code: "no_address" });
}

/**
 * Returns "" if no icon was sent or its bytes aren't a known picture, and otherwise what
 * `storeItemIcon` returns.
 */
function newIcon(
  { database }: Change,
  { ete_index = 0, faviconBase64, faviconFormat }: Partial<FieldsOf<"new">>,
): string {
  if (!faviconBase64) return "";
  // An encrypted icon (`ete_index` not 0) is kept as the bytes of the text as sent. A plain one is
  // decoded from base64, so its format can be checked below; encrypted content would fail that
  // check.
  const content = Buffer.from(faviconBase64, ete_index ? "utf8" : "base64");
  // An invalid icon is no reason to lose a bookmark.
  if (!ete_index && !pictureFormat(content)) return "";
  return storeItemIcon(database, content, faviconFormat, ete_index);
}

type NewItem = Pick<FieldsOf<"new">, "is_url" | "nickname" | "value"> & Partial<FieldsOf<"new">>;

/** The fields to store for a new item. Refuses one whose encryption doesn't match the account. */
export function newItem(change: Change, fields: NewItem): ItemFields {
  const { key_check, ete_index: generation } = change.account;
  const {
    description = "",
    ete_index = 0,
    is_ete: isSealed = false,
    is_url: isLink,
    nickname,
    notes = "",
    tags = "",
  } = fields;
  // Plain text would reveal what is encrypted everywhere else, and text encrypted with an old key would be lost.
  if (isSealed !== Boolean(key_check) || ete_index !== generation) throw encryptionChanged();
  // A folder gets an empty value whatever the request contains, so the address check below applies
  // to links alone.
  const value = isLink ? fields.value : "";
  if (isLink) requireAddress(value);
  // May write to the database, so it comes after the encryption and the address have been
  // accepted.
  const icon = newIcon(change, fields);
  return { is_url: isLink ? LINK : FOLDER, nickname, value, description, tags, notes, icon, ete_index };
}

/**
 * Returns the link's new `web_data_id`, so that the site data of the old address can't end up in a link to the new one.
 */
function editAddress(change: Change, item: StackRecord, value: string): number | undefined {
  // With `web_data_id` 3, a different address gives 4 and the same address leaves 3. A 0 stays 0
  // even when the address changes.
  const web_data_id = item.web_data_id && item.value !== value ? item.web_data_id + 1 : item.web_data_id;
  editItem(change, item, { value, web_data_id });
  return web_data_id;
}

/** Keeps the title of a link when its web page is read. */
export function keepTitle({ database }: Change, { stack_id }: StackRecord): void {
  database.run("UPDATE stack SET titled = 1 WHERE stack_id = ?", stack_id);
}

/** The procedures of this folder. `copyDocument` copies the text of a document. */
export function itemProcedures(copyDocument: CopyAttached) {
  return {
    new: (fields, call) =>
      write(call, (change) => {
        // Without an `order_id`, the item goes to the end of its folder.
        const item = insertItem(change, fields.parent_id, fields.order_id ?? "end", newItem(change, fields));
        if (fields.titled) keepTitle(change, item);
        return item;
      }),

    new_with_folder(fields, call) {
      return write(call, (change) => {
        // Checked before the loop, so that a refused bookmark throws before a folder is inserted.
        // The folders then take over its `ete_index`.
        const item = newItem(change, fields);
        const folders: StackRecord[] = [];
        let parentId = fields.parent_id;
        // Applies to the outermost new item. With `order_id` 3 and the names "a" and "b", "a" is
        // inserted at 3 in `parent_id`, "b" at the end of "a" and the bookmark at the end of "b".
        // Without names, the bookmark itself goes to 3.
        let place: number | "end" = fields.order_id ?? "end";
        for (const nickname of fields.folder_nicknames) {
          const texts = { nickname, value: "", description: "", tags: "", notes: "", icon: "" };
          const folder = { ...texts, is_url: FOLDER, ete_index: item.ete_index } as const;
          folders.push(insertItem(change, parentId, place, folder));
          // Each folder becomes the parent of the next one, and the last becomes that of the
          // bookmark. The id exists only after the insertion, so the order of the loop matters.
          parentId = folders.at(-1)!.stack_id;
          place = "end";
        }
        const bookmark = insertItem(change, parentId, place, item);
        if (fields.titled) keepTitle(change, bookmark);
        return { folders, bookmark };
      });
    },

    modify({ ete_index = 0, known, name, private_proxy, stack_id, value }, call) {
      return write<{ web_data_id?: number; is_overtaken?: "true" }>(call, (change) => {
        const item = requireItem(change, stack_id);
        requireGeneration(change, item, ete_index);
        // If the field was edited after the state that the page knows, nothing is written and the
        // answer says so. Without `known`, the new value simply replaces the old one.
        if (known !== undefined && isEditedAfter(change.database, call.log, known, stack_id, name)) {
          return { is_overtaken: "true" };
        }
        // A change of the address needs more than the other fields: a check of the kind of item, a
        // check for empty text and possibly a new `web_data_id`.
        if (name !== "value") {
          editItem(change, item, { [name]: value });
          // A title sent with `private_proxy` is stored without the mark that `keepTitle` sets.
          if (name === "nickname" && !private_proxy) keepTitle(change, item);
          return {};
        }
        // Folders and documents have no address that could be edited, so they are refused as
        // malformed.
        if (item.is_url !== LINK) throw malformed();
        requireAddress(value);
        return { web_data_id: editAddress(change, item, value) };
      });
    },

    set_url_protocol({ protocol, stack_id }, call) {
      return write(call, (change) => {
        const item = requireItem(change, stack_id);
        const { is_url, value: old } = item;
        // Not an error: the answer returns the old value with nothing applied, and nothing is
        // written.
        if (is_url !== LINK || !isWebAddress(old)) return { is_web_address: "false", applied: {}, value: old };
        const value = replaceUrlProtocol(old, protocol);
        // If the protocol is already the requested one, no edit takes place. Otherwise the result
        // counts as a new address, so a `web_data_id` other than 0 goes up by one, as in `modify`.
        const applied = value === old ? {} : { value, web_data_id: editAddress(change, item, value) };
        return { is_web_address: "true", applied, value };
      });
    },

    move({ order_id, parent_id, stack_id }, call) {
      return write(call, (change) => {
        moveItem(change, requireItem(change, stack_id), parent_id, order_id);
        return {};
      });
    },

    multi_move({ order_id, parent_id, stack_ids }, call) {
      return write(call, (change) => {
        moveItems(change, stack_ids, parent_id, order_id);
        return {};
      });
    },

    duplicate({ order_id, parent_id, stack_ids, webfeed_sources: sources }, call) {
      return write(call, (change) => {
        // Anything but a list of sources counts as no sources.
        const originals = copyableItems(call, stack_ids, Array.isArray(sources) ? sources : []);
        // Items that can't be copied are left out, and the request fails only if none remain.
        if (!originals.length) throw unknownItem();
        const stacks = copyItems(change, originals, parent_id, order_id, copyDocument);
        if (parent_id === QUICK_BAR_ID) {
          // Pairs by index, so `stacks` must begin with the copies of `originals` in the same
          // order. Further entries, such as the contents of a copied folder, get no origin.
          for (const [index, { stack_id }] of originals.entries())
            saveOrigin(change, stacks[index]!.stack_id, stack_id);
        }
        return { stacks };
      });
    },

    // The set drops repeated ids, so `removeItems` gets each one once.
    remove: ({ stack_id }, call) => write(call, (change) => ({ removed: removeItems(change, [...new Set(stack_id)]) })),

    delete_all_bookmarks: (_fields, call) => write(call, (change) => ({ removed: removeEverything(change) })),

    save_order({ orders }, call) {
      return write(call, (change) => {
        reorderItems(change, orders);
        // Lists the ids in the order of the request: entries for 5 and 2 give "5,2".
        return { saved: orders.map(({ id }) => id).join(",") };
      });
    },
  } satisfies Partial<Handlers>;
}
