/** Creates bookmarks from the rows of a table. */
import { writeTags } from "../../../shared/bookmarks/index.ts";
import type { ImportedBookmarkItem } from "../../../shared/protocol/index.ts";
import { FOLDER_SEPARATOR } from "../bookmark-table.ts";
import { completeAddress, hasScheme, type LeftOut, type ReadBookmarks } from "../read-bookmarks.ts";
import type { ColumnRoles, Role } from "./csv-column-type-inference.ts";
import type { CsvDataValidator } from "./csv-data-validator.ts";

/** Programs write tags as a JSON array, or separated by "|" or commas. */
function readTags(text: string): string {
  if (text.startsWith("[") && text.endsWith("]")) {
    try {
      const tags: unknown = JSON.parse(text);
      if (Array.isArray(tags) && tags.every((tag) => typeof tag === "string")) return writeTags(tags);
    } catch {
      // Reported below
    }
    console.warn("The tags of a row look like a list, but can't be read as one.");
    return text;
  }
  return writeTags(text.split(text.includes("|") ? "|" : ","));
}

type Item = ImportedBookmarkItem;

/** A folder, followed by its contents */
interface Folder {
  item: Item;
  contents: (Item | Folder)[];
}

function itemsOf(contents: Folder["contents"]): Item[] {
  return contents.flatMap((each) => ("contents" in each ? [each.item, ...itemsOf(each.contents)] : [each]));
}

export class CsvBookmarkBuilder {
  readonly #validator: CsvDataValidator;

  constructor(validator: CsvDataValidator) {
    this.#validator = validator;
  }

  /**
   * A folder is inserted where its first row is. Folders of other programs are in the root, each once. `isOwn`: the
   * table was exported by us, so it contains the path of each folder, a row with its texts, and tags and addresses in
   * our format.
   */
  parseBookmarkStructure(rows: readonly string[][], columns: ColumnRoles, isOwn = false): ReadBookmarks {
    const top: Folder["contents"] = [];
    const folders = new Map<string, Folder>();
    const leftOut: LeftOut[] = [];
    /** A folder without its own row is named after the last part of its path. */
    const folderAt = (way: string, name = isOwn ? way.split(FOLDER_SEPARATOR).at(-1)! : way): Folder => {
      const known = folders.get(way);
      if (known) return known;
      const above = way.slice(0, -(name.length + FOLDER_SEPARATOR.length));
      const parent = above ? folderAt(above) : undefined;
      const folder: Folder = { item: { type: "folder", name, level: (parent?.item.level ?? 0) + 1 }, contents: [] };
      (parent?.contents ?? top).push(folder);
      folders.set(way, folder);
      return folder;
    };
    for (const row of rows) {
      const field = (role: Role) => row[columns[role]?.index ?? -1]?.trim() ?? "";
      const [address, folder, name] = [field("url"), field("folder"), field("name")];
      const texts = {
        tags: isOwn ? field("tags") : readTags(field("tags")),
        description: field("description"),
        notes: field("notes"),
      };
      if (isOwn && !address && name && `${FOLDER_SEPARATOR}${folder}`.endsWith(`${FOLDER_SEPARATOR}${name}`)) {
        // Another folder with the same name
        if (folders.get(folder)?.item.tags !== undefined) folders.delete(folder);
        Object.assign(folderAt(folder, name).item, texts);
        continue;
      }
      const holder = folder ? folderAt(folder) : undefined;
      if (!address) {
        if (!folder && name) leftOut.push({ name, reason: "no-address" });
        continue;
      }
      if (!isOwn && !hasScheme(address) && !this.#validator.isValidUrl(address)) {
        leftOut.push({ name: name || address, reason: "unreadable-address" });
        continue;
      }
      (holder?.contents ?? top).push({
        type: "link",
        name: name || address,
        link: isOwn ? address : completeAddress(address),
        level: (holder?.item.level ?? 0) + 1,
        ...texts,
      });
    }
    return { items: itemsOf(top), leftOut };
  }
}
