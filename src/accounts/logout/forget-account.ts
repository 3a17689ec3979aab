/** Closes an account that has been deleted, in this window or anywhere else. */
import { showHardMessage } from "../../core/notices/index.ts";
import { forward } from "../../core/routing/index.ts";
import { localStorageArea, sessionStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { forgetIfLastAccount } from "../../server/last-account/index.ts";
import { invalidateAccountRequests } from "../../server/requests/index.ts";
import { AppState, deleteUnsavedTexts, discardUnsaved } from "../../server/state/index.ts";
import { clearDevice, warnAboutRemainingData } from "./clear-device.ts";

/** Deletes everything on this device that is stored under the account's hash. */
async function forgetStored(hash: string): Promise<void> {
  // Waits for texts that are still being written to the device.
  await deleteUnsavedTexts(hash);
  for (const area of [localStorageArea, sessionStorageArea]) {
    const keys = await area.keys("").catch((error: unknown) => {
      area.handleError(error);
      return [];
    });
    for (const key of keys) if (key.includes(hash)) area.remove(key).catch(area.handleError);
  }
}

/**
 * Deletes everything that this device stores of an account that no longer exists. Returns whether its keys were
 * deleted.
 */
export async function forgetAccount(hash: string): Promise<boolean> {
  const isOpen = AppState.bookmarks.hash === hash;
  invalidateAccountRequests(hash);
  // Unsaved changes can't be saved any more.
  if (isOpen) discardUnsaved();
  const isCleared = await clearDevice(hash);
  await forgetIfLastAccount(hash);
  await forgetStored(hash);
  return isCleared;
}

/** Leaves a deleted account, and deletes all of its data from this device. */
export async function leaveDeletedAccount(hash: string): Promise<void> {
  const isCleared = await forgetAccount(hash);
  forward("/accounts");
  // Again, because the page may have stored data while it was being left
  await forgetStored(hash);
  // Show this on the next screen, because changing screens removes notices.
  if (isCleared)
    showHardMessage(lang("[[This account has been deleted. Nothing of it is left on this device. =acdone]]"));
  else warnAboutRemainingData();
}
