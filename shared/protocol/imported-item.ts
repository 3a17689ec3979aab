/** A folder or link from a bookmark file, as pages post it */
export interface ImportedBookmarkItem {
  type: "folder" | "link";
  /** The name of the folder or the title of the link */
  name: string;
  /** The depth, starting at 1. The contents of a folder follow it, one level deeper. */
  level: number;
  /** For links: the address */
  link?: string;
  description?: string;
  tags?: string;
  notes?: string;
  /** Character references in the name were already decoded */
  name_decoded?: true;
  /** The texts are encrypted */
  encrypted?: true;
}

/**
 * The state of an import between two batches. Pages post the state from the last answer. They start with `[0]`, the
 * first free place in the root, 1 and 0.
 */
export interface ImportPosition {
  /** The open folders, one for each level, starting with the root */
  parents: number[];
  /** For each of these folders, the place of its next item */
  orders: number[];
  level: number;
  /** The id of the item that was added last */
  last_stack: number;
}

/** The result of a batch */
export interface BookmarkImportChunkResult extends ImportPosition {
  /** How many items were added, from the start of the batch */
  accepted: number;
  bookmarks_imported: number;
  folders_imported: number;
  /** The sum of both */
  chunk_iteration: number;
  link_stack_ids: number[];
}
