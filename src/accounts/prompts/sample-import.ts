/** Imports the sample bookmarks into a new account, and shows the progress. */
import { InterstitialDialog } from "../../core/interstitial-dialog/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { promptHooks } from "./prompt-hooks.ts";

/** The beginning of every bookmark file */
const START = "<!DOCTYPE NETSCAPE-Bookmark-file-1>";
/**
 * Matches a marker such as `[[Museums =smpmus]]`, which can't contain a closing bracket. The
 * global flag makes `replace` translate every marker in the file rather than the first.
 */
const MARKER = /\[\[[^\]]+\]\]/g;

/** Resolves when the bookmarks were imported or the account was closed. */
export async function importSampleBookmarks(isCurrent: () => boolean): Promise<void> {
  const title = lang("[[Adding sample bookmarks =strlay]]");
  const dialog = await InterstitialDialog.open({ title, closeable: false, className: "sample-import" });
  try {
    const track = makeElement("div", "sample-import-progress-track");
    const fill = makeElement("div", "sample-import-progress-fill");
    const text = makeElement("p", "sample-import-progress-text");
    Object.assign(track, { role: "progressbar", ariaLabel: title, ariaValueMin: "0", ariaValueMax: "100" });
    text.role = "status";
    track.append(fill);
    dialog.$template[0]!.querySelector(".interstitialDialog")!.append(track, text);
    const show = (percent: number) => {
      track.ariaValueNow = String(percent);
      fill.style.width = text.textContent = `${percent}%`;
    };
    // The request below reports no progress, so the bar starts with a defined value.
    show(0);

    const { file } = await callProcedure("starting_choices_sample", {}, { ofAccount: true });
    // The account may have changed during the request. Returning here still closes the dialog
    // through `finally`.
    if (!isCurrent()) return;
    if (typeof file !== "string" || !file.startsWith(START)) throw new Error("Invalid sample bookmark file");
    // The names of its folders are translated.
    const bookmarks = new File([file.replace(MARKER, (text) => lang(text))], "sample-bookmarks.html", {
      type: "text/html",
    });
    // The hook must exist: the button for the samples is built only if it does.
    await promptHooks.importBookmarkFile!(bookmarks, ({ completed_items, total_items }) => {
      if (!isCurrent()) return;
      const percent = total_items ? Math.floor((completed_items / total_items) * 100) : 0;
      // Two of three items give 66, because the share is rounded down. An unknown total of 0
      // counts as 0%, and the limits keep odd counts within the bar's range.
      show(Math.min(Math.max(percent, 0), 100));
    });
  } finally {
    // Also runs after an error, which then reaches the caller with the dialog already closed.
    dialog.close();
  }
}
