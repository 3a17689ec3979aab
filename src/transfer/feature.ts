/** Loads the import when it is needed. */
import type { SettingsParts } from "../core/ui/index.ts";
import type { BookmarkImportProgress } from "./import/index.ts";

/** Imports the bookmarks of one of our own files into the open account. Rejects if any of them is missing. */
export async function importBookmarkFile(
  file: File,
  onProgress: (progress: BookmarkImportProgress) => void,
): Promise<BookmarkImportProgress> {
  const { bookmarkImport } = await import("./import/index.ts");
  return bookmarkImport.importBookmarkFile(file, onProgress);
}

/** What import and export add to the settings */
export async function importSettings(): Promise<SettingsParts> {
  const [{ bookmarkImport, importRow }, { shortcutRow }] = await Promise.all([
    import("./import/index.ts"),
    import("./shortcut-files/index.ts"),
  ]);
  return { rows: [importRow(bookmarkImport), shortcutRow] };
}
