/** The parameters and results of `addBookmark` of `BookmarksState`, which every screen uses to add items. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

export interface AddBookmarkOptions {
  /** The type of the item if it is known. Otherwise it is derived from the text. */
  forceType?: "folder" | "link";
  /** The 1-based place in the folder */
  orderId?: number;
  /** Names of new folders, each inside the previous one. The item is added to the last. */
  createFolderNames?: readonly string[];
  /** The name of a single new folder */
  createFolderName?: string;
  /** The title. Otherwise it is derived from the text. */
  nickname?: string;
  /** The user has written the title, so the title of the web page never replaces it. */
  titled?: boolean;
  description?: string;
  tags?: string;
  notes?: string;
  /** A data URL */
  icon?: string;
  /** Other data that the browser extension has read from the page, so that the server doesn't have to */
  capturedPage?: Pick<StackRecord, "keywords" | "wordcloud">;
  /** The address was entered without a scheme, even if the text contains one */
  protocolOmitted?: boolean;
  /** Data from the web page is only suggested, and doesn't replace given texts. */
  preserveMetadata?: boolean;
  /** False: the list doesn't scroll to the new row, which appears as if another window had added it. */
  expectsRow?: boolean;
  /** The user is waiting for the answer, so give up if it takes too long. */
  isAwaited?: boolean;
  /** Rejects if the item can't be saved, instead of resolving with false. */
  rejectOnError?: boolean;
  /**
   * Don't give up before the server has answered. Until then, the item is kept on the device, and sent again when the
   * account is next opened. Rejects if the server refuses it; the caller has to tell the user.
   */
  untilSaved?: boolean;
  /**
   * With `untilSaved`: the id under which the item is kept on the device. It may have been sent before, and is added
   * only once.
   */
  requestId?: string;
  /** Called after every `await`; if it returns false, nothing more is shown. */
  isCurrent?(): boolean;
}

export interface AddedInFolders {
  success: true;
  /** The first of the new folders */
  folder: StackRecord;
  /** The new folders, outermost first */
  folders: StackRecord[];
  bookmark: StackRecord;
}

/**
 * Adds an item from a text. Resolves with the new record, and with any new folders; with false if nothing was added or
 * is to be shown. Rejects if a text is too long for its field, if new folders are refused, and if the account was left.
 */
export type AddBookmark = (
  text: string,
  parentId: number | string,
  options?: AddBookmarkOptions,
) => Promise<StackRecord | AddedInFolders | false>;
