/** Deletes everything in the account after the user has typed a phrase. */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import type { PromptHandle } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { markAsDestructive } from "../../lists/index.ts";
import { callNow } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

/** The same in every language */
const PHRASE = "delete all bookmarks";

export function askToDeleteBookmarks(): void {
  const submit = (dialog: PromptHandle) => {
    if (String(dialog.val).toLowerCase() === PHRASE) {
      dialog.close();
      void deleteBookmarks();
      return;
    }
    q(dialog.model).shake();
    dialog.textInput!.smartFocus().info(lang("[[Enter `delete all bookmarks` correctly or press cancel. =d6a2f3]]"));
  };
  const text =
    "[[Every folder and every link will be deleted on all your devices. To confirm, type: delete all bookmarks =stdelq]]";
  const dialog = q("body").prompt(lang(text), {
    title: lang("[[Delete all bookmarks? =stdelt]]"),
    type: "text",
    buttons: [
      [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
      [lang("[[Delete =d6a2f2]]"), submit, "submit"],
    ],
  });
  markAsDestructive(dialog);
}

async function deleteBookmarks(): Promise<void> {
  const button = q("#deleteBookmarks").buttonLoading();
  try {
    // Waits for pending changes. The events in the answer clear the lists.
    await callNow("delete_all_bookmarks", { sync: () => account.sync }, { sync: "stacks", appliesEvents: true });
    showHardMessage(lang("[[All your bookmarks have been deleted. =stdeld]]"));
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return;
    showHardMessage(lang("[[Your bookmarks could not be deleted. Please try again. =stdelf]]"));
  } finally {
    button.buttonStopLoading();
  }
}
