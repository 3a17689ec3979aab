/**
 * Import and export of bookmarks. `export-bookmarks.ts` writes the two usual formats; `shortcut-files/` writes an
 * archive of shortcut files. `import/` brings in a file, batch by batch. `bookmark-file/` reads and writes the HTML
 * file that browsers exchange; `csv/` reads tables, and archives of them. `clipboard/` copies and pastes.
 *
 * `capture/` talks to our browser extension, and is loaded only in pages that run inside it. The extension keeps whole
 * pages on the device: `snapshots/` lists them, and `snapshot.html`, a separate document, shows one in a frame in which
 * no script runs.
 */
export { startClipboard } from "./clipboard/index.ts";
export { exportBookmarks } from "./export-bookmarks.ts";
export { importBookmarkFile, importSettings } from "./feature.ts";
