/** A folder or a link of a bookmark file, as pages post it. */
export interface ImportedBookmarkItem {
  type: "folder" | "link";
  /** The folder's name or the link's title. */
  name: string;
  /** How deep it lies, from 1 on. What a folder holds follows it, one level deeper. */
  level: number;
  /** Of a link: its address. */
  link?: string;
  description?: string;
  tags?: string;
  notes?: string;
  /** The name holds no character references any more. */
  name_decoded?: true;
  /** Its texts are sealed. */
  encrypted?: true;
}

/**
 * Where an import stands between two batches. Pages post what they were answered last, and start with `[0]`, the first free place in the
 * root, 1 and 0.
 */
export interface ImportPosition {
  /** The folders that are open, one for each level, the root first. */
  parents: number[];
  /** For each of them, the place that its next item takes. */
  orders: number[];
  level: number;
  /** The id of the last item that was added. */
  last_stack: number;
}

/** What a batch has come to. */
export interface BookmarkImportChunkResult extends ImportPosition {
  /** How many items of the batch were taken, from its front. */
  accepted: number;
  bookmarks_imported: number;
  folders_imported: number;
  /** Both together. */
  chunk_iteration: number;
  link_stack_ids: number[];
}
