/**
 * `addBookmark`, with which all screens add links and folders from a text. It determines what the text is, saves the
 * item and shows it in the open lists. `BookmarksState` provides it.
 */
import { isScriptUrl, LINK, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { ENCRYPTION_CHANGED } from "../../../shared/protocol/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { type AddBookmarkOptions, type AddedInFolders, AppState } from "../../server/state/index.ts";
import { AddRefused } from "./add-refused.ts";
import { addingHooks } from "./adding-hooks.ts";
import { readNewItem } from "./new-item.ts";
import { preparePost, saveNewItem } from "./save-new-item.ts";
import { storeTypedItem } from "./typed-items.ts";

/** The delay before the row appears, because an earlier one would flicker */
const SHOW_DELAY = 300;
/** How long a row waits for the data of its web page */
const WAITS_FOR_PAGE = 1000;

/**
 * Adds an item from a text. Resolves with the new record, and with any new folders; with false if nothing was added or
 * is to be shown. Rejects if a text is too long for its field, if new folders are refused, and if the account was left.
 */
export async function addBookmark(
  text: string,
  parentId: number | string,
  options: AddBookmarkOptions = {},
): Promise<StackRecord | AddedInFolders | false> {
  const { description = "", icon, notes = "", orderId = 0, rejectOnError = false, tags = "" } = options;
  const { expectsRow = true, isAwaited, untilSaved } = options;
  const guard = createReadGuard();
  const isCurrent = () => guard.isCurrent() && options.isCurrent?.() !== false;
  if (!isCurrent() || !/[^ \t]/.test(text)) return false;

  // Must come first, so that the text isn't lost if the page is closed.
  const kept = untilSaved ? storeTypedItem(text, parentId, options) : undefined;
  const start = performance.now();
  const names = folderNames(options);
  const place = Number.isInteger(orderId) && orderId > 0 ? orderId : undefined;
  const { stackMenu } = AppState.bookmarks;
  const row = expectsRow
    ? stackMenu?.addPlaceholderRow?.(Number(parentId), place, options.nickname || text)
    : undefined;
  let added: StackRecord[] = [];
  try {
    const texts = readNewItem(text, options);
    const item = {
      ...texts,
      isTitled: options.titled === true,
      capturedPage: options.capturedPage,
      parentId,
      place,
      folderNames: names,
      description,
      icon,
      notes,
      tags,
    };
    const post = await preparePost(item);
    if (isCurrent()) {
      added = await saveNewItem(post, item, guard, { isAwaited, requestId: kept?.requestId, untilSaved }).catch(
        (error: unknown) => {
          if (untilSaved || codeOf(error) === REQUEST_CANCELED) throw error;
          const isRefused = error instanceof AddRefused;
          // The answer may have been lost.
          if (!isRefused) void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
          if (isCurrent() && (rejectOnError || (isRefused && names.length))) throw error;
          console.error("Bookmark creation failed.", error);
          return [];
        },
      );
    }
    if (added.length) void kept?.forget();
  } catch (error) {
    // What was encrypted with an old key is sent again after the account has been reloaded, like everything that is
    // canceled.
    if (kept && codeOf(error) === ENCRYPTION_CHANGED) {
      // This page doesn't know about the change yet, and the user would wonder where the item is.
      void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
      throw canceledRequestError();
    }
    // Another window may be sending it too. Only one of them shows the error.
    if (codeOf(error) !== REQUEST_CANCELED && (await kept?.forget()) === false) return false;
    throw error;
  } finally {
    if (!added.length || !isCurrent()) row?.remove();
  }
  const bookmark = added.at(-1);
  if (!bookmark || !isCurrent()) return false;

  row?.insert(added[0]!);
  const earliest = start + (place ? 0 : SHOW_DELAY);
  const reveal = once(() => {
    setTimeout(() => isCurrent() && row?.reveal(), earliest - performance.now());
  });
  // The item may have been deleted since it was saved.
  const exists = locateStackItem(AppState.bookmarks.stack!, bookmark.stack_id, bookmark.parent_id) !== undefined;
  const hasPage = exists && bookmark.is_url === LINK && !bookmark.objWebFeed && !isScriptUrl(bookmark.value);
  const waitsForPage = hasPage && !options.capturedPage && addingHooks.loadSiteData !== undefined;
  if (waitsForPage) addingHooks.loadSiteData!(bookmark, options.preserveMetadata === true, reveal);
  // New folders are shown immediately, without waiting for the web page.
  setTimeout(reveal, waitsForPage && !names.length ? WAITS_FOR_PAGE : 0);

  const folders = added.slice(0, -1);
  return folders.length ? { success: true, folder: folders[0]!, folders, bookmark } : bookmark;
}

function folderNames({ createFolderName, createFolderNames }: AddBookmarkOptions): string[] {
  const names = Array.isArray(createFolderNames) ? createFolderNames : [createFolderName ?? ""];
  return names.map((name) => String(name).trim()).filter(Boolean);
}

function once(run: () => void): () => void {
  let hasRun = false;
  return () => {
    if (!hasRun) run();
    hasRun = true;
  };
}
