/** How `addBookmark` of `BookmarksState` is called, by every screen that adds items. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

export interface AddBookmarkOptions {
  /** What the text is, where that is known; otherwise the text itself decides. */
  forceType?: "folder" | "link";
  /** The place in the folder, from 1. */
  orderId?: number;
  /** New folders, each in the one before; the item goes into the last. */
  createFolderNames?: readonly string[];
  /** A single new folder. */
  createFolderName?: string;
  /** The title; otherwise it is made from the text. */
  nickname?: string;
  /** People have written the title: that of the page never takes its place. */
  titled?: boolean;
  description?: string;
  tags?: string;
  notes?: string;
  /** A data address. */
  icon?: string;
  /** What the browser's extension has read of a link's page beside these: the account server needn't read it for them. */
  capturedPage?: Pick<StackRecord, "keywords" | "wordcloud">;
  /** The address was typed without a scheme, even if the text has one. */
  protocolOmitted?: boolean;
  /** What is found in the page is only suggested, and takes no given text's place. */
  preserveMetadata?: boolean;
  /** False: nobody looks at the list for it. Its row comes there as one from another window does. */
  expectsRow?: boolean;
  /** Somebody can't go on before the server has answered: give up when that takes too long. */
  isAwaited?: boolean;
  /** Reject when the item can't be saved, in place of answering false. */
  rejectOnError?: boolean;
  /**
   * Don't give up before the server has answered. Until then the item lies on the device, from where it goes out again when the
   * account opens the next time. Rejects when the server refuses it, and leaves it to the caller to tell people.
   */
  untilSaved?: boolean;
  /** With `untilSaved`: the item lies on the device under this name, and may have been sent. It is added only once. */
  requestId?: string;
  /** Asked after every wait; once it answers false, nothing more is shown. */
  isCurrent?(): boolean;
}

export interface AddedInFolders {
  success: true;
  /** The first of the new folders. */
  folder: StackRecord;
  /** The new folders, the outermost first. */
  folders: StackRecord[];
  bookmark: StackRecord;
}

/**
 * Adds an item from a text. Answers the new record, with new folders also those, and false when nothing was added or is
 * to be shown. Rejects when a text doesn't fit its field, when new folders are refused, and when the account was left.
 */
export type AddBookmark = (
  text: string,
  parentId: number | string,
  options?: AddBookmarkOptions,
) => Promise<StackRecord | AddedInFolders | false>;
