/** A look into a folder: its first links, and the words that sum up what it holds. The quick bar shows icons as it does. */
export { type FolderPreviewOptions, renderFolderPreview } from "./folder-preview.ts";
export { extractFolderKeywords, type KeywordSettings } from "./keywords.ts";
export { applyIconWithFallback, type IconRenderer } from "./show-icon.ts";
