/** Exports the bookmarks as a CSV table for spreadsheets: a row for each folder, followed by those of its links. */
import {
  FOLDER,
  isScriptUrl,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackMap,
  type StackRecord,
} from "../../shared/bookmarks/index.ts";
import { nameOf, ownItems } from "./own-items.ts";

/**
 * The columns, which have these names in every language. By them, the import recognizes our own tables. If they change,
 * it must still recognize those that were exported before.
 */
export const TABLE_COLUMNS = ["title", "url", "folder", "tags", "description", "notes", "created"];
/** Separates the names of nested folders */
export const FOLDER_SEPARATOR = " / ";
/** Without it, spreadsheets assume an older encoding. */
const BYTE_ORDER_MARK = "\uFEFF";

/** Where decimals are written with a comma, as in "1,5", spreadsheets expect a semicolon between columns. */
export function usualSeparator(): string {
  return (1.5).toLocaleString().includes(",") ? ";" : ",";
}

/** Many programs read tables line by line. */
function oneLine(text: string): string {
  return text.replace(/[\n\r]+/g, " ").trim();
}

function cell(text: string): string {
  // Joining the lines of code would turn everything after the first comment into a comment.
  const line = isScriptUrl(text) ? text.trim() : oneLine(text);
  // Titles come from web pages, which must not insert formulas into spreadsheets. An invisible tab turns them into
  // text.
  const safe = /^[=+\-@]/.test(line) ? `\t${line}` : line;
  return /[",;\t\n\r]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
}

/** `quickBar` is the name of the folder for the shortcuts. */
export function writeBookmarkTable(tree: StackMap, quickBar: string, separator: string): string {
  const rows: string[] = [TABLE_COLUMNS.join(separator)];
  const addRow = (item: StackRecord, url: string, folder: string) => {
    const { created = "", description, notes, tags } = item;
    rows.push([nameOf(item), url, folder, tags, description, notes, created].map(cell).join(separator));
  };
  const addItems = (id: number, path: string) => {
    const items = ownItems(tree, id);
    // Links first, so that the rows of a folder stay together
    for (const item of items) if (item.is_url !== FOLDER) addRow(item, item.value, path);
    for (const item of items) {
      if (item.is_url !== FOLDER) continue;
      const name = oneLine(nameOf(item));
      const below = path ? path + FOLDER_SEPARATOR + name : name;
      addRow(item, "", below);
      addItems(item.stack_id, below);
    }
  };
  addItems(ROOT_ID, "");
  addItems(QUICK_BAR_ID, quickBar);
  return `${BYTE_ORDER_MARK}${rows.join("\r\n")}\r\n`;
}
