/**
 * Writes the bookmark tree as an archive of shortcut files: a directory for each folder, a file for each link, to be opened without
 * Dovenix. Loaded when somebody asks for it.
 */
import { Zip, ZipPassThrough } from "fflate";
import { LINK, ROOT_ID, type StackMap, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { saveFile } from "../../core/ui/index.ts";
import { takeTurns } from "../../server/state/index.ts";
import { nameOf } from "../own-items.ts";
import { SHORTCUT_FORMATS, type ShortcutPlatform, shortcutReadme } from "./shortcut-files.ts";
import { ShortcutNames } from "./shortcut-names.ts";

export interface ShortcutZipOptions {
  /** The name of links without title and address. */
  untitled?: string;
  /** The archive's name, to which the system is added. */
  archive?: string;
}

const README = "readme.txt";
const TYPE = "application/zip";
const FOLDER_NAME = "Folder";

/** What systems note of an entry: for Unix its kind and who may do what, for DOS whether it is a directory. */
const ATTRIBUTES = { file: 0o100644, program: 0o100755, directory: 0o040755 };
const DOS_DIRECTORY = 0x10;
const UNIX = 3;

// biome-ignore lint/suspicious/noControlCharactersInRegex: A line of its own would be another setting of the shortcut.
const CONTROL = /[\u0000-\u001f\u007f]/g;

/** Small pieces are put together: a hundred thousand of them would take the browser long. In bytes. */
const PIECE = 256 * 1024;

/** Packs files without compressing them: they are shorter than what compression notes of itself. */
class ShortcutArchive {
  readonly #isUnix: boolean;
  readonly #encoder = new TextEncoder();
  readonly #parts: Uint8Array<ArrayBuffer>[] = [];
  readonly #zip = new Zip((error, data) => {
    if (error) throw error;
    this.#add(data);
  });
  readonly #mtime = Date.now();
  #piece = new Uint8Array(PIECE);
  #length = 0;

  constructor(isUnix: boolean) {
    this.#isUnix = isUnix;
  }

  addFile(path: string, text: string, kind: "file" | "program" = "file"): void {
    this.#addEntry(path, this.#encoder.encode(text), ATTRIBUTES[kind], 0);
  }

  addDirectory(path: string): void {
    this.#addEntry(`${path}/`, new Uint8Array(), ATTRIBUTES.directory, DOS_DIRECTORY);
  }

  end(): Blob {
    this.#zip.end();
    return new Blob([...this.#parts, this.#piece.subarray(0, this.#length)], { type: TYPE });
  }

  #addEntry(path: string, content: Uint8Array, mode: number, dos: number): void {
    const entry = new ZipPassThrough(path);
    const system = this.#isUnix ? { os: UNIX, attrs: ((mode << 16) | dos) >>> 0 } : { os: 0, attrs: dos };
    Object.assign(entry, system, { mtime: this.#mtime });
    this.#zip.add(entry);
    entry.push(content, true);
  }

  #add(data: Uint8Array): void {
    if (this.#length + data.length > PIECE) {
      this.#parts.push(this.#piece.subarray(0, this.#length));
      this.#piece = new Uint8Array(Math.max(PIECE, data.length));
      this.#length = 0;
    }
    this.#piece.set(data, this.#length);
    this.#length += data.length;
  }
}

/** A folder's items as people see them. */
function itemsIn(stacks: StackMap, folder: number): StackRecord[] {
  const items = Object.values(stacks[folder] ?? {}).map(({ 0: item }) => item);
  const place = ({ order_id }: StackRecord) => Number(order_id) || 0;
  return items.sort((one, other) => place(one) - place(other) || nameOf(one).localeCompare(nameOf(other)));
}

/** Builds the archive. Throws when the tree holds a text document: no system has a shortcut for it. */
export async function buildShortcutZip(
  stacks: StackMap,
  platform: ShortcutPlatform,
  untitled = "Untitled",
): Promise<Blob> {
  const format = Object.hasOwn(SHORTCUT_FORMATS, platform) ? SHORTCUT_FORMATS[platform] : undefined;
  if (!format) throw new Error(`There are no shortcut files for "${platform}".`);
  const isUnix = platform === "linux";
  const archive = new ShortcutArchive(isUnix);
  archive.addFile(README, shortcutReadme(platform));
  const nextTurn = takeTurns();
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
      archive.addFile(folder.names.take(title, format.extension, untitled), text, isUnix ? "program" : "file");
    } else {
      const path = folder.names.take(item.nickname, "", FOLDER_NAME);
      archive.addDirectory(path);
      open.push({ items: itemsIn(stacks, item.stack_id), at: 0, names: new ShortcutNames(path) });
    }
    await nextTurn();
  }
  return archive.end();
}

/** Hands people the archive. Resolves when its download has begun. */
export async function exportShortcutZip(
  stacks: StackMap,
  platform: ShortcutPlatform,
  { archive = "Dovenix", untitled }: ShortcutZipOptions = {},
): Promise<void> {
  saveFile(`${archive}-${platform}.zip`, TYPE, await buildShortcutZip(stacks, platform, untitled));
}
