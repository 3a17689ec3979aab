/**
 * The folder lists as the sync engine, the account load and adding see them. The lists register themselves on
 * `BookmarksState.stackMenu`; where no list is on the page, callers find nothing there and only the tree changes.
 */
import type { ItemPlace, SiteData, SiteDataProgress, StackRecord } from "../../../shared/bookmarks/index.ts";

export interface StackMenuOperations {
  /** Shows a new or changed record in an open panel, in place of `existingRow` when there is one. */
  addItem(record: StackRecord, panel?: HTMLElement, existingRow?: HTMLElement): HTMLElement;
  /** Takes an item, and everything below a folder, out of the tree; rows and panels are the caller's. */
  deepRemoveStack(parentId: number, stackId: number): void;
  updateListTitle(record: StackRecord): void;
  updateListIcon(record: StackRecord): void;
  /** Refreshes address, icon and title of every row of a record. */
  updateLists(record: StackRecord): void;
  /** Marks the rows of a record for a moment: another window has changed it. */
  markChanged?(record: StackRecord): void;
  /** Draws a folder's open list anew, because many of its items have other places. */
  reloadListRows?(folderId: number): Promise<void>;
  /** Brings the open lists of these folders in line with the tree, after many items have changed their places there alone. */
  alignLists?(folders: Iterable<number>): void;
  /** Writes what the server has read from the page behind a link into the record and its rows. */
  applyProxySyncResult?(
    record: StackRecord,
    result: SiteDataProgress & { data?: SiteData },
    isCurrent: () => boolean,
  ): Promise<void>;
  /** Shows in the folder's open panel that an item is on its way, under the name that somebody has typed. */
  expectItem?(parentId: number, orderId?: number, name?: string): ExpectedRow;
}

/** What stands where the row of a new item will be. */
export interface ExpectedRow {
  /** Puts the item's row in its place, still out of sight. */
  insert(record: StackRecord): void;
  /** Shows the row and scrolls to it. */
  reveal(): void;
  /** There will be no row. */
  remove(): void;
}

/**
 * The one placement operation: keeps the tree and the open lists in step and the siblings at places 1 to n.
 * Without a record the item is removed. Resolves with the item's new place.
 */
export type AlterStackOrder = (
  oldPlace: ItemPlace,
  record?: StackRecord | null,
  target?: number | "end" | null,
  options?: { no_animation?: boolean },
) => Promise<number | undefined>;

export interface RevealOptions {
  /** Show an item's details, even where a click would open its address. */
  details?: boolean;
  mediaAutoplay?: boolean;
  /** Everything is there at once, without motion. */
  instant?: boolean;
  /** The item from which a text document is opened; the document itself unless given. */
  documentOrigin?: number;
  /** Asked after every wait; once it answers false, nothing more opens. */
  isCurrent?(): boolean;
}

/**
 * Shows an item where it lies: opens the folders down to it, and then the item. With `foldersOnly` an item that is no folder
 * stays closed. Resolves when all is open, or when something else has taken its place.
 */
export type OpenStack = (
  record: Pick<StackRecord, "stack_id" | "parent_id"> & Partial<StackRecord>,
  foldersOnly?: boolean,
  options?: RevealOptions,
) => Promise<void>;
