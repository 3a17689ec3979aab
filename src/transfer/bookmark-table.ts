/** Writes the bookmark tree as a table in CSV, for spreadsheets: a row for each folder, followed by those of its links. */
import {
  FOLDER,
  isScriptUrl,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackMap,
  type StackRecord,
} from "../../shared/bookmarks/index.ts";
import { nameOf, ownItems } from "./own-items.ts";

/** Programs find the columns by these names, in every language. The title comes first: it is what most rows have. */
export const TABLE_COLUMNS = ["title", "url", "folder", "tags", "description", "notes", "created"];
/** Stands between the names of the folders that lead to a row. */
export const BETWEEN_FOLDERS = " / ";
/** Without it spreadsheets take the file for one of an older encoding. */
const BYTE_ORDER_MARK = "\uFEFF";

/** Many programs read a table line by line. */
function oneLine(text: string): string {
  return text.replace(/[\n\r]+/g, " ").trim();
}

function cell(text: string): string {
  // Code whose lines were joined would end at its first comment.
  const line = isScriptUrl(text) ? text.trim() : oneLine(text);
  // A title comes from a page, which mustn't put a formula into somebody's spreadsheet. A tab makes it a text, and nobody sees it.
  const safe = /^[=+\-@]/.test(line) ? `\t${line}` : line;
  return /[",\t\n\r]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
}

/** `quickBar` names the folder that holds its shortcuts. */
export function writeBookmarkTable(tree: StackMap, quickBar: string): string {
  const rows: string[] = [TABLE_COLUMNS.join()];
  const addRow = (item: StackRecord, url: string, folder: string) => {
    const { created = "", description, notes, tags } = item;
    rows.push([nameOf(item), url, folder, tags, description, notes, created].map(cell).join());
  };
  const addItems = (id: number, path: string) => {
    const items = ownItems(tree, id);
    // Links first: the rows of a folder stand together.
    for (const item of items) if (item.is_url !== FOLDER) addRow(item, item.value, path);
    for (const item of items) {
      if (item.is_url !== FOLDER) continue;
      const name = oneLine(nameOf(item));
      const below = path ? path + BETWEEN_FOLDERS + name : name;
      addRow(item, "", below);
      addItems(item.stack_id, below);
    }
  };
  addItems(ROOT_ID, "");
  addItems(QUICK_BAR_ID, quickBar);
  return `${BYTE_ORDER_MARK}${rows.join("\r\n")}\r\n`;
}
