/** The procedures for storing and returning the icons of items */
import { accountById } from "../access/index.ts";
import { encryptionChanged, type Handlers, RawAnswer, Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { asBitmap, ICON_PATH, pictureFormat, readIcon, storeIcon, storePicture } from "../pictures/index.ts";
import { beginChange, write } from "../write/index.ts";
import { isSealedText, requireGeneration } from "./storable.ts";
import { editItem, requireItem } from "./tree.ts";

/**
 * Checks pictures that earlier versions have stored: converts SVG images to bitmaps, and removes those that would
 * freeze pages. Logs an event for each change, because open pages still show the old picture.
 */
export async function renewOldPictures(database: Database, now: number): Promise<void> {
  for (const { name } of database.all<{ name: string }>("SELECT name FROM unchecked_picture")) {
    const old = readIcon(database, name)?.content;
    const bitmap = old && (await asBitmap(Buffer.from(old)));
    try {
      database.transaction(() => {
        if (old && !pictureFormat(old))
          replacePicture(database, name, bitmap ? storePicture(database, bitmap) : "", now);
        database.run("DELETE FROM unchecked_picture WHERE name = ?", name);
      });
    } catch (error) {
      // While an account's encryption is being changed, it accepts no changes. The next start tries again.
      if (!(error instanceof Refusal)) throw error;
    }
  }
}

/** Replaces a stored picture wherever it is used. "" removes it. */
function replacePicture(database: Database, old: string, name: string, now: number): void {
  const icon = name && ICON_PATH + name;
  const oldIcon = ICON_PATH + old;
  if (icon) database.run("UPDATE site_data SET icon = ? WHERE icon = ?", icon, oldIcon);
  // The web page is read again the next time its icon is needed.
  else database.run("DELETE FROM site_data WHERE icon = ?", oldIcon);
  database.run("UPDATE original SET icon = ? WHERE icon = ?", icon, oldIcon);
  // The same for icons that an account still has to encrypt. If one of them was missing, the encryption would never
  // finish.
  database.run("UPDATE stack SET icon = ? WHERE icon = ?", icon && `!${icon}`, `!${oldIcon}`);
  database.run("UPDATE account SET icon = ? WHERE icon = ?", name, old);
  database.run("UPDATE collection SET icon = ? WHERE icon = ?", name, old);
  for (const table of ["setting", "collection_setting"]) {
    database.run(`UPDATE ${table} SET value = replace(value, ?1, ?2) WHERE instr(value, ?1)`, old, name);
  }
  const items = database.all<{ id: number; account: number }>(
    "SELECT stack_id AS id, account FROM stack WHERE icon = ?",
    oldIcon,
  );
  for (const { account, id } of items) {
    const change = beginChange(database, accountById(database, account)!, now);
    editItem(change, requireItem(change, id), { icon });
  }
  database.run("DELETE FROM picture WHERE name = ?", old);
}

/** Stores the icon of an item: a picture, or its encrypted text for this generation of the key. */
export function storeItemIcon(
  database: Database,
  content: Uint8Array,
  format: string | undefined,
  generation: number,
): string {
  if (generation && !isSealedText(Buffer.from(content).toString("latin1"))) throw encryptionChanged();
  return storeIcon(database, content, format, Boolean(generation));
}

export const iconProcedures = {
  stack_icon({ ete_index = 0, file, file_type, stack_id }, call) {
    return write(call, (change) => {
      const item = requireItem(change, stack_id);
      requireGeneration(change, item, ete_index);
      const icon = storeItemIcon(change.database, file, file_type, ete_index);
      editItem(change, item, { icon });
      return { icon };
    });
  },

  stack_icon_remove({ ete_index = 0, icon, stack_id }, call) {
    return write(call, (change) => {
      const item = requireItem(change, stack_id);
      requireGeneration(change, item, ete_index);
      if (item.icon && item.icon !== icon) {
        const error = "[[Somebody has chosen another icon in the meantime. =icn5r2]]";
        throw new Refusal({ error, code: "icon_changed" });
      }
      editItem(change, item, { icon: "" });
      return {};
    });
  },

  get_icon({ force_text, stack_id }, call) {
    const { icon } = requireItem(call, stack_id);
    const found = icon && readIcon(call.database, icon);
    if (!found) return { success: "true", icon: "" };
    if (found.text !== undefined) return { success: "true", text: found.text };
    if (force_text) throw new Refusal({ error: "[[This icon is not encrypted. =icn1e9]]" });
    return new RawAnswer([found.content], found.type);
  },
} satisfies Partial<Handlers>;
