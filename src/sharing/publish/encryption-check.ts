/** Others can't read what is encrypted: whoever wants to share has to turn that off first. */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, isEncryptionProcessing } from "../../server/state/index.ts";

/** Whether nothing in the account is sealed. Otherwise people are told why they can't share. */
export async function require_e2ee_turned_off(): Promise<boolean> {
  const { key_check, key_check_old } = AppState.bookmarks;
  if (!key_check && !key_check_old && !isEncryptionProcessing(AppState.bookmarks)) return true;
  showHardMessage(
    lang("[[Others can’t read what is encrypted. Turn off the encryption of this account first. =shr7en]]"),
  );
  return false;
}
