/**
 * The folder lists as used by the sync engine, by loading the account and by adding items. The lists set
 * `BookmarksState.stackMenu`; on pages without lists it is undefined, and only the tree changes.
 */
import type { ItemPlace, SiteData, SiteDataProgress, StackRecord } from "../../../shared/bookmarks/index.ts";

export interface StackMenuOperations {
  /** Shows a new or changed record in an open panel, replacing `existingRow` if given. */
  addItem(record: StackRecord, panel?: HTMLElement, existingRow?: HTMLElement): HTMLElement;
  /** Removes an item and everything below it from the tree. The caller removes rows and panels. */
  deepRemoveStack(parentId: number, stackId: number): void;
  updateListTitle(record: StackRecord): void;
  updateListIcon(record: StackRecord): void;
  /** Updates address, icon and title in every row of a record. */
  updateLists(record: StackRecord): void;
  /** Highlights the rows of a record for a moment because another window has changed it. */
  markChanged?(record: StackRecord): void;
  /** Redraws a folder's open list because many of its items have moved. */
  reloadListRows?(folderId: number): Promise<void>;
  /** Updates the open lists of these folders after many items were moved in the tree only. */
  alignLists?(folders: Iterable<number>): void;
  /** Writes data that the server has read from a link's web page into the record and its rows. */
  applyProxySyncResult?(
    record: StackRecord,
    result: SiteDataProgress & { data?: SiteData },
    isCurrent: () => boolean,
  ): Promise<void>;
  /**
   * Shows a placeholder in the folder's open panel for an item that is being added, with the name that the user has
   * typed.
   */
  addPlaceholderRow?(parentId: number, orderId?: number, name?: string): PlaceholderRow;
}

/** The placeholder for the row of a new item */
export interface PlaceholderRow {
  /** Inserts the item's row in its place, still hidden. */
  insert(record: StackRecord): void;
  /** Shows the row and scrolls to it. */
  reveal(): void;
  /** Removes the placeholder without adding a row. */
  remove(): void;
}

/**
 * Moves, adds or removes an item. Everything that changes places uses this, so that the tree and the open lists match
 * and siblings are numbered from 1 without gaps. Without a record the item is removed. Resolves with the item's new
 * place.
 */
export type AlterStackOrder = (
  oldPlace: ItemPlace,
  record?: StackRecord | null,
  target?: number | "end" | null,
  options?: { no_animation?: boolean },
) => Promise<number | undefined>;

export interface RevealOptions {
  /** Show an item's details, even if a click would open its address */
  details?: boolean;
  mediaAutoplay?: boolean;
  /** Open everything at once, without animations */
  instant?: boolean;
  /** The item from which a text document is opened, by default the document itself */
  documentOrigin?: number;
  /** Called after every wait. Once it returns false, nothing more is opened. */
  isCurrent?(): boolean;
}

/**
 * Opens the folders that contain an item, and then the item. With `foldersOnly`, the item is only opened if it is a
 * folder. Resolves when everything is open or something else has been opened instead.
 */
export type OpenStack = (
  record: Pick<StackRecord, "stack_id" | "parent_id"> & Partial<StackRecord>,
  foldersOnly?: boolean,
  options?: RevealOptions,
) => Promise<void>;
