/** Encrypted folders can't be shared, so encryption has to be turned off first. */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, isEncryptionProcessing } from "../../server/state/index.ts";

/** Whether the account isn't encrypted. If it is, tells the user why it can't be shared. */
export async function require_e2ee_turned_off(): Promise<boolean> {
  const { key_check, key_check_old } = AppState.bookmarks;
  if (!key_check && !key_check_old && !isEncryptionProcessing(AppState.bookmarks)) return true;
  showHardMessage(
    lang("[[Others can’t read what is encrypted. Turn off the encryption of this account first. =shr7en]]"),
  );
  return false;
}
