/** The procedures that add, edit, move, remove and sort items. */
import { FOLDER, LINK, QUICK_BAR_ID, type StackRecord } from "../shared/bookmarks/index.ts";
import { EDITABLE_FIELDS } from "../shared/protocol/index.ts";
import { type Handlers, jsonValue, malformed, type Posted, Refusal, wholeNumber } from "./call.ts";
import { eventsBetween } from "./event-log.ts";
import { pictureFormat, storeIcon } from "./pictures.ts";
import { editItem, type ItemFields, insertItem, moveItem, removeItems, reorderItems, requireItem } from "./tree.ts";
import { type Change, write } from "./write.ts";

const FOLDERS_AT_ONCE = 100;
const REQUEST_ID_LENGTH = 100;

/** The one field that is URI-encoded twice on top of the form's encoding. */
function decodeTwice(value = ""): string {
  try {
    return decodeURIComponent(decodeURIComponent(value));
  } catch {
    throw malformed();
  }
}

function parentFrom(text: string | undefined): number {
  return text === String(QUICK_BAR_ID) ? QUICK_BAR_ID : wholeNumber(text);
}

function placeFrom(text: string | undefined): number | "end" {
  return text ? Math.max(wholeNumber(text), 1) : "end";
}

function requireAddress(address: string): void {
  if (!address.trim()) throw new Refusal({ error: "[[A link needs an address. =lna4t7]]", code: "no_address" });
}

function encryptionChanged(): Refusal {
  const error = "[[The encryption of this account has changed. Please reload the page. =enc6r9]]";
  return new Refusal({ error, code: "encryption_changed" });
}

function newIcon({ database }: Change, { faviconBase64, faviconFormat }: Posted<"new">, isSealed: boolean): string {
  if (!faviconBase64) return "";
  const content = Buffer.from(faviconBase64, isSealed ? "utf8" : "base64");
  // An icon that can't be shown is no reason to lose a bookmark.
  if (!isSealed && !pictureFormat(content)) return "";
  return storeIcon(database, content, faviconFormat, isSealed);
}

function newItem(change: Change, post: Posted<"new">): ItemFields {
  const { key_check, ete_index: generation } = change.account;
  const isLink = post.is_url === "true";
  const isSealed = post.is_ete === "true";
  // A plain text would give away what its owner has sealed everywhere else.
  if (isSealed !== Boolean(key_check)) throw encryptionChanged();
  const ete_index = isSealed ? generation : 0;
  const value = isLink ? decodeTwice(post.value) : "";
  if (isLink) requireAddress(value);
  const { nickname = "", description = "", tags = "", notes = "" } = post;
  const icon = newIcon(change, post, isSealed);
  return { is_url: isLink ? LINK : FOLDER, nickname, value, description, tags, notes, icon, ete_index };
}

/**
 * Runs an add, unless one with the same `request_id` has been stored: its answer got lost, and the page sends it again.
 * Answers the items as they were added.
 */
function addOnce(change: Change, requestId: string | undefined, add: () => StackRecord[]): StackRecord[] {
  if (!requestId) return add();
  if (requestId.length > REQUEST_ID_LENGTH) throw malformed();
  const { database, account } = change;
  const stored = database.one<{ first: number; last: number }>(
    `SELECT first_sync_id AS "first", last_sync_id AS "last" FROM add_request WHERE account = ? AND request_id = ?`,
    account.id,
    requestId,
  );
  if (stored) {
    return eventsBetween(database, stored.first, stored.last).map(({ stack, sync_id }) => ({
      ...stack!,
      sync_id: Number(sync_id),
    }));
  }
  const items = add();
  database.run(
    "INSERT INTO add_request (account, request_id, first_sync_id, last_sync_id) VALUES (?, ?, ?, ?)",
    account.id,
    requestId,
    items[0]!.sync_id!,
    items.at(-1)!.sync_id!,
  );
  return items;
}

function folderNames(post: Posted<"new_with_folder">): string[] {
  const names = jsonValue(post.folder_nicknames);
  const sound = Array.isArray(names) && names.length > 0 && names.every((name) => name && typeof name === "string");
  if (!sound || names.length > FOLDERS_AT_ONCE) throw malformed();
  return names;
}

export const itemProcedures = {
  new(post, call) {
    return write(call, post, (change) => {
      const [item] = addOnce(change, post.request_id, () => [
        insertItem(change, parentFrom(post.parent_id), placeFrom(post.order_id), newItem(change, post)),
      ]);
      return item!;
    });
  },

  new_with_folder(post, call) {
    return write(call, post, (change) => {
      const items = addOnce(change, post.request_id, () => {
        const bookmark = newItem(change, post);
        const added: StackRecord[] = [];
        let parentId = parentFrom(post.parent_id);
        let place = placeFrom(post.order_id);
        for (const nickname of folderNames(post)) {
          const texts = { nickname, value: "", description: "", tags: "", notes: "", icon: "" };
          const folder = { ...texts, is_url: FOLDER, ete_index: bookmark.ete_index } as const;
          added.push(insertItem(change, parentId, place, folder));
          parentId = added.at(-1)!.stack_id;
          place = "end";
        }
        return [...added, insertItem(change, parentId, place, bookmark)];
      });
      return { folders: items.slice(0, -1), bookmark: items.at(-1)!, sync_ids: items.map((item) => item.sync_id!) };
    });
  },

  modify(post, call) {
    return write(call, post, (change) => {
      const item = requireItem(change, wholeNumber(post.stack_id));
      const field = EDITABLE_FIELDS.find((name) => name === post.name);
      if (!field || post.value === undefined) throw malformed();
      if (post.ete_index && Number(post.ete_index) !== item.ete_index) throw encryptionChanged();
      const value = decodeTwice(post.value);
      if (field !== "value") {
        editItem(change, item, { [field]: value });
        if (field === "nickname" && !post.private_proxy) {
          change.database.run("UPDATE stack SET titled = 1 WHERE stack_id = ?", item.stack_id);
        }
        return {};
      }
      if (item.is_url !== LINK) throw malformed();
      requireAddress(value);
      // The site data of the old address must not end up in a link to the new one.
      const web_data_id = item.web_data_id && item.value !== value ? item.web_data_id + 1 : item.web_data_id;
      editItem(change, item, { value, web_data_id });
      return { web_data_id };
    });
  },

  move(post, call) {
    return write(call, post, (change) => {
      const item = requireItem(change, wholeNumber(post.stack_id));
      moveItem(change, item, parentFrom(post.parent_id), placeFrom(post.order_id));
      return {};
    });
  },

  remove(post, call) {
    return write(call, post, (change) => {
      const ids = new Set(post.stack_id?.split(",").map(wholeNumber));
      if (!ids.size) throw malformed();
      return { removed: removeItems(change, [...ids]) };
    });
  },

  save_order(post, call) {
    return write(call, post, (change) => {
      const places = (post.orders ?? "").split(",").map((pair) => {
        const [order, id] = pair.split(":");
        return { id: wholeNumber(id), order: wholeNumber(order) };
      });
      reorderItems(change, places);
      return { saved: places.map(({ id }) => id).join(",") };
    });
  },
} satisfies Partial<Handlers>;
