/** Has the import loaded when somebody needs it. */
import type { SettingsParts } from "../core/ui/index.ts";
import type { BookmarkImportProgress } from "./import/index.ts";

/** Brings the bookmarks of a file of ours into the open account. Rejects when not all of it has come in. */
export async function importBookmarkFile(
  file: File,
  onProgress: (progress: BookmarkImportProgress) => void,
): Promise<BookmarkImportProgress> {
  const { bookmarkImport } = await import("./import/index.ts");
  return bookmarkImport.importBookmarkFile(file, onProgress);
}

/** What import and export add to the settings. */
export async function importSettings(): Promise<SettingsParts> {
  const [{ bookmarkImport, importRow }, { shortcutRow }] = await Promise.all([
    import("./import/index.ts"),
    import("./export/index.ts"),
  ]);
  return { rows: [importRow(bookmarkImport), shortcutRow] };
}
