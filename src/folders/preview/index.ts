/**
 * The preview of a folder: its first links, and words that describe its content. The quick bar shows icons in the same
 * way.
 */
export { type FolderPreviewOptions, renderFolderPreview } from "./folder-preview.ts";
export { applyIconWithFallback } from "./show-icon.ts";
