/**
 * Exports the bookmarks as a zip archive of shortcut files that open without Dovenix: a directory for each folder, and
 * a file for each link. This module is only loaded when the user exports them.
 */
import { LINK, ROOT_ID, type StackMap, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { saveFile } from "../../core/ui/index.ts";
import { startLongTask } from "../../server/state/index.ts";
import { nameOf } from "../own-items.ts";
import { SHORTCUT_FORMATS, type ShortcutPlatform, shortcutReadme } from "./shortcut-files.ts";
import { ShortcutNames } from "./shortcut-names.ts";
import { StoredArchive } from "./stored-archive.ts";

export interface ShortcutZipOptions {
  /** The name of links without a title or address */
  untitled?: string;
  /** The name of the archive, to which the system's name is added */
  archive?: string;
}

const README = "readme.txt";
const FOLDER_NAME = "Folder";

/** The type and permissions of an entry on Unix. Shortcuts are executable. */
const MODES = { readme: 0o100644, shortcut: 0o100755, directory: 0o040755 };

// biome-ignore lint/suspicious/noControlCharactersInRegex: a line break would add another setting to the shortcut.
const CONTROL = /[\u0000-\u001f\u007f]/g;

/** Returns a folder's items in the order in which users see them. */
function itemsIn(stacks: StackMap, folder: number): StackRecord[] {
  const items = Object.values(stacks[folder] ?? {}).map(({ 0: item }) => item);
  const place = ({ order_id }: StackRecord) => Number(order_id) || 0;
  return items.sort((one, other) => place(one) - place(other) || nameOf(one).localeCompare(nameOf(other)));
}

/** Creates the archive. Throws if the tree contains a text document, because no system has shortcuts for these. */
export async function buildShortcutZip(
  stacks: StackMap,
  platform: ShortcutPlatform,
  untitled = "Untitled",
): Promise<Blob> {
  const format = Object.hasOwn(SHORTCUT_FORMATS, platform) ? SHORTCUT_FORMATS[platform] : undefined;
  if (!format) throw new Error(`There are no shortcut files for "${platform}".`);
  const archive = new StoredArchive();
  const add = (path: string, text: string, kind: keyof typeof MODES) =>
    archive.add(path, text, { mode: platform === "linux" ? MODES[kind] : undefined });
  add(README, shortcutReadme(platform), "readme");
  const nextTurn = startLongTask();
  const open = [{ items: itemsIn(stacks, ROOT_ID), at: 0, names: new ShortcutNames("", [README]) }];
  while (open.length) {
    const folder = open.at(-1)!;
    const item = folder.items[folder.at++];
    if (!item) {
      open.pop();
      continue;
    }
    if (item.is_url === TEXT_DOCUMENT) {
      throw new Error("Download documents from their document viewers before exporting bookmark shortcuts.");
    }
    if (item.is_url === LINK) {
      const title = nameOf(item) || untitled;
      const text = format.write(title, item.value.replace(CONTROL, "").trim());
      add(folder.names.take(title, format.extension, untitled), text, "shortcut");
    } else {
      const path = folder.names.take(item.nickname, "", FOLDER_NAME);
      add(`${path}/`, "", "directory");
      open.push({ items: itemsIn(stacks, item.stack_id), at: 0, names: new ShortcutNames(path) });
    }
    await nextTurn();
  }
  const file = archive.end();
  // Starting the download also blocks the page for a moment.
  await nextTurn();
  return file;
}

/** Downloads the archive. Resolves when the download has started. */
export async function exportShortcutZip(
  stacks: StackMap,
  platform: ShortcutPlatform,
  { archive = "Dovenix", untitled }: ShortcutZipOptions = {},
): Promise<void> {
  const file = await buildShortcutZip(stacks, platform, untitled);
  saveFile(`${archive}-${platform}.zip`, file.type, file);
}
