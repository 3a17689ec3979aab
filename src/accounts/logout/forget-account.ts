/** What happens in a window whose account doesn't exist any more, whoever has deleted it and wherever. */

import { showHardMessage } from "../../core/notices/index.ts";
import { forward } from "../../core/routing/index.ts";
import { localStorageArea, sessionStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { forgetIfLastAccount } from "../../server/last-account/index.ts";
import { invalidateAccountRequests } from "../../server/requests/index.ts";
import { AppState, dropUnsaved, forgetKeptTexts } from "../../server/state/index.ts";
import { clearDevice, tellWhatIsLeft } from "./clear-device.ts";

/** Forgets what lies on this device under a name with the account's hash in it, whoever has put it there. */
async function forgetStored(hash: string): Promise<void> {
  // Waits for words that are being written.
  await forgetKeptTexts(hash);
  for (const area of [localStorageArea, sessionStorageArea]) {
    const keys = await area.keys("").catch((error: unknown) => {
      area.handleError(error);
      return [];
    });
    for (const key of keys) if (key.includes(hash)) area.remove(key).catch(area.handleError);
  }
}

/** Puts away all that this device keeps of an account that is gone. Answers whether it could. */
export async function forgetAccount(hash: string): Promise<boolean> {
  const isOpen = AppState.bookmarks.hash === hash;
  invalidateAccountRequests(hash);
  // Nobody can save it any more.
  if (isOpen) dropUnsaved();
  const isCleared = await clearDevice(hash);
  await forgetIfLastAccount(hash);
  await forgetStored(hash);
  return isCleared;
}

/** Leaves an account that is gone, with nothing of it left behind. */
export async function leaveDeletedAccount(hash: string): Promise<void> {
  const isCleared = await forgetAccount(hash);
  forward("/accounts");
  // What the page has put away while it was left.
  await forgetStored(hash);
  // Over the next screen: a change of screens takes notices away.
  if (isCleared) showHardMessage(lang("[[This account is deleted. Nothing of it is left on this device. =acdone]]"));
  else tellWhatIsLeft();
}
