/**
 * How bookmarks enter and leave an account. `bookmark-file/`: the one reader and the writer of the file that browsers exchange; `csv/`:
 * tables, and archives of them; `import/`: a file comes in, batch by batch; `clipboard/`: copying and pasting; `export/`: archives of
 * shortcut files. The exports that most people use lie beside these folders (`export-bookmarks.ts`).
 *
 * `capture/` is the one way to our browser extension, for pages that run in it; everywhere else it isn't loaded. The extension keeps whole
 * pages on the device: `snapshots/` lists them, and `snapshot.html`, a document of its own, shows one in a frame in which nothing runs.
 */
export { startClipboard } from "./clipboard/index.ts";
export { exportBookmarks } from "./export-bookmarks.ts";
export { importBookmarkFile, importSettings } from "./feature.ts";
