/** Stores the open account's key on this device or deletes it, according to the switch in the settings. */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { EncryptionUnlockDialog } from "../dialogs/unlock-dialog.ts";
import { forgetRememberedKey } from "../keys/account-keys.ts";
import { showEncryptionState } from "./shown-state.ts";

/** The user has to type the key for that, because the page only has it in a form that can't be exported. */
export async function askToRememberKey(): Promise<void> {
  await EncryptionUnlockDialog.open();
  EncryptionUnlockDialog.expect_remember_password();
  EncryptionUnlockDialog.set_custom_submit_button_text(lang("[[Remember =encrmb]]"));
  EncryptionUnlockDialog.show_cancel_button();
  await new Promise<unknown>((resolve) => {
    // The device may have failed to store it.
    EncryptionUnlockDialog.set_next_success_action(resolve);
    EncryptionUnlockDialog.set_next_failure_action(resolve);
  });
  await showEncryptionState();
}

/** Asks for confirmation, because without another copy of the key, everything would be lost. */
export async function askToForgetKey(): Promise<void> {
  const isSure = await ask(
    lang("[[Forget the key on this device? =encfgt]]"),
    lang(
      "[[Dovenix will ask for it the next time it starts. Make sure you have it: if you lose the key, you lose your bookmarks. =encfgm]]",
    ),
    [
      { label: lang("[[Keep =encfgk]]"), value: false },
      { label: lang("[[Forget =encfgf]]"), value: true, primary: true },
    ],
  );
  try {
    if (isSure) await forgetRememberedKey();
  } catch (error) {
    reportCaughtError(error);
    showHardMessage(lang("[[The key could not be removed from this device. Please try again. =encfgx]]"));
  }
  await showEncryptionState();
}
