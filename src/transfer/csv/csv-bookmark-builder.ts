/** Makes bookmarks of the rows of a table. */
import { writeTags } from "../../../shared/bookmarks/index.ts";
import type { ImportedBookmarkItem } from "../../../shared/protocol/index.ts";
import { completeAddress, hasScheme, type LeftOut, type ReadBookmarks } from "../read-bookmarks.ts";
import type { ColumnRoles, Role } from "./csv-column-type-inference.ts";
import type { CsvDataValidator } from "./csv-data-validator.ts";

/** Programs write tags as a list in JSON, or with "|" or commas between them. */
function readTags(text: string): string {
  if (text.startsWith("[") && text.endsWith("]")) {
    try {
      const tags: unknown = JSON.parse(text);
      if (Array.isArray(tags) && tags.every((tag) => typeof tag === "string")) return writeTags(tags);
    } catch {
      // Said below.
    }
    console.warn("The tags of a row look like a list, but can't be read as one.");
    return text;
  }
  return writeTags(text.split(text.includes("|") ? "|" : ","));
}

export class CsvBookmarkBuilder {
  readonly #validator: CsvDataValidator;

  constructor(validator: CsvDataValidator) {
    this.#validator = validator;
  }

  /**
   * The folders of a table lie in the root, each once, where its first row stands. `keepsTags`: the tags are written as ours are.
   */
  parseBookmarkStructure(rows: readonly string[][], columns: ColumnRoles, keepsTags = false): ReadBookmarks {
    const top: ImportedBookmarkItem[][] = [];
    const folders = new Map<string, ImportedBookmarkItem[]>();
    const leftOut: LeftOut[] = [];
    for (const row of rows) {
      const field = (role: Role) => row[columns[role]?.index ?? -1]?.trim() ?? "";
      const [address, folder, name] = [field("url"), field("folder"), field("name")];
      if (folder && !folders.has(folder)) {
        folders.set(folder, [{ type: "folder", name: folder, level: 1 }]);
        top.push(folders.get(folder)!);
      }
      if (!address) {
        if (!folder && name) leftOut.push({ name, reason: "no-address" });
        continue;
      }
      if (!hasScheme(address) && !this.#validator.isValidUrl(address)) {
        leftOut.push({ name: name || address, reason: "unreadable-address" });
        continue;
      }
      const link: ImportedBookmarkItem = {
        type: "link",
        name: name || address,
        link: completeAddress(address),
        level: folder ? 2 : 1,
        tags: keepsTags ? field("tags") : readTags(field("tags")),
        description: field("description"),
        notes: field("notes"),
      };
      if (folder) folders.get(folder)!.push(link);
      else top.push([link]);
    }
    return { items: top.flat(), leftOut };
  }
}
