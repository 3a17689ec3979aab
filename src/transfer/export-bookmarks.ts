/**
 * Exports the bookmarks of the open account as a file. The page creates it, because the server can't read encrypted
 * accounts.
 */
import type { StackMap } from "../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { showHardMessage } from "../core/notices/index.ts";
import { q } from "../core/q/index.ts";
import { lang } from "../core/texts/index.ts";
import { installButtonLoader, saveFile } from "../core/ui/index.ts";
import { isAccountHash } from "../server/last-account/index.ts";
import { AppState, account } from "../server/state/index.ts";
import { writeBookmarkFile } from "./bookmark-file/index.ts";
import { usualSeparator, writeBookmarkTable } from "./bookmark-table.ts";
import { countDocuments } from "./own-items.ts";
import { waitForWholeAccount } from "./whole-account.ts";

interface Format {
  extension: string;
  type: string;
  write(tree: StackMap, quickBar: string): string;
}

const FORMATS = {
  /** For browsers and other programs */
  file: { extension: "html", type: "text/html", write: writeBookmarkFile },
  /** For spreadsheets */
  table: {
    extension: "csv",
    type: "text/csv",
    write: (tree, quickBar) => writeBookmarkTable(tree, quickBar, usualSeparator()),
  },
} as const satisfies Record<string, Format>;

/** `button` shows the loading animation, because a large account may still be loading. */
export async function exportBookmarks(format: keyof typeof FORMATS, button: HTMLElement): Promise<void> {
  if (button.ariaBusy === "true") return;
  // Without an open account, the file would be empty, and the user would only notice when it is needed.
  if (!isAccountHash(AppState.bookmarks.hash) || !AppState.bookmarks.stack) {
    showHardMessage(lang("[[Dovenix could not identify the account to export. Please reload and try again. =gexp02]]"));
    return;
  }
  installButtonLoader();
  q(button).buttonLoading();
  try {
    await waitForWholeAccount();
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return;
    throw error;
  } finally {
    q(button).buttonStopLoading();
  }
  const { stack } = account;
  const { extension, type, write } = FORMATS[format];
  const day = new Date().toISOString().slice(0, 10);
  saveFile(`Dovenix ${day}.${extension}`, type, write(stack, lang("[[Quick bar =gexqkb]]")));
  if (!countDocuments(stack)) return;
  showHardMessage(lang("[[Your folders and links are in the file. Text documents stay in Dovenix. =gexdoc]]"));
}
