/**
 * Asks before selected items are permanently deleted, then removes them through the sync engine. Items of other users
 * stay.
 */
import { isPublicItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  confirmByTyping,
  ignoreReportedError,
  isProtectedFolder,
  markAsDestructive,
  rememberFocusedRow,
} from "../../lists/index.ts";
import { account, isOn, settingValue } from "../../server/state/index.ts";

/** The same in every language */
const WORD = "delete";

/** `onClose` is called when the question has closed, whatever the answer was. */
export function askToDeleteSelection(records: readonly StackRecord[], onClose?: () => void): void {
  const own = records.filter((record) => !isPublicItem(record));
  const ids = own.map(({ stack_id }) => stack_id);
  if (!ids.length) {
    showHardMessage(
      lang("[[These items belong to somebody else’s collection. You can’t delete them. =qsdel5]]"),
      onClose,
    );
    return;
  }
  const { sync } = account.proc;
  const remove = async () => {
    // The account may have been closed while the question was open.
    if (account.proc.sync !== sync || account.unloading) return;
    await sync.removeItems!(ids);
  };
  const title = lang("[[Delete selection =qsdel1]]");
  const restoreFocus = rememberFocusedRow();
  const press = () => {
    // The bar closes with the last selected item, and a focus inside it would move to the search field.
    (document.activeElement as HTMLElement | null)?.blur();
    void remove().catch(ignoreReportedError).finally(restoreFocus);
  };
  const isGuarded = isOn(settingValue("selectionSafeguard")) || own.some(isProtectedFolder);
  const dialog = isGuarded
    ? confirmByTyping(
        lang(
          "[[Are you sure you would like to permanently DELETE the items in your selection?\n\nType the word `delete` to confirm: =d6a0a3]]",
        ),
        { title, word: WORD, hint: lang("[[Type `delete` to delete the selected items. =qsdel2]]"), remove },
      )
    : q("body").prompt(lang("[[Are you sure you would like to permanently DELETE the selected items? =qsdel3]]"), {
        title,
        buttons: [
          [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
          [title, press, "close", "submit", "focus"],
        ],
      });
  if (!isGuarded) markAsDestructive(dialog);
  const { close } = dialog;
  dialog.close = () => {
    close.call(dialog);
    onClose?.();
  };
}
