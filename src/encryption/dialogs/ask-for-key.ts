/**
 * Asks for one of an account's keys, when the account opens or another window has changed them. Questions are asked one
 * after the other, and the same one never twice.
 */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { reloadPage } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, type LockedAccount, type UnlockResult, type WhichKey } from "../../server/state/index.ts";
import { ConversionRefused, steer } from "../conversion/conversion-requests.ts";
import { EncryptionUnlockDialog } from "./unlock-dialog.ts";

const open = new Map<string, Promise<UnlockResult>>();
let last: Promise<unknown> = Promise.resolve();

/** Resolves when the key is available, or the user has canceled. */
export function askForKey(account: LockedAccount, which: WhichKey): Promise<UnlockResult> {
  const name = [which, account.hash, account.key_check, account.key_check_old].join();
  const asked = open.get(name);
  if (asked) return asked;
  const answer = last.then(() => ask(account, which)).finally(() => open.delete(name));
  open.set(name, answer);
  last = answer.catch(() => {});
  return answer;
}

async function ask(account: LockedAccount, which: WhichKey): Promise<UnlockResult> {
  const isOpen = account.name === undefined || account === AppState.bookmarks;
  await EncryptionUnlockDialog.open({ account, keyType: which, mode: isOpen ? "passphrase" : "account-unlock" });
  const { conversion } = account;
  const mayCancel = conversion?.may_cancel !== undefined;
  // If the account is open already, this is the only way out. Otherwise, a change of keys can also be reverted if one
  // of them was lost.
  if (isOpen) EncryptionUnlockDialog.show_cancel_button(lang("[[Back to accounts =p6h4ws]]"));
  else if (mayCancel) EncryptionUnlockDialog.show_cancel_button(lang("[[Undo the change =encutb]]"));
  const answer = await new Promise<UnlockResult | "cancel">((resolve) => {
    EncryptionUnlockDialog.set_next_success_action(() => resolve({ unlocked: true }));
    EncryptionUnlockDialog.set_next_failure_action((route) => {
      if (route === undefined && mayCancel && !isOpen) resolve("cancel");
      else resolve({ unlocked: false, ...(route && { route }) });
    });
  });
  if (answer !== "cancel") return answer;
  if (await revertConversion(conversion!.id)) {
    reloadPage();
    // The page is being closed.
    return new Promise(() => {});
  }
  return ask(account, which);
}

/** Reverts a change of the account's encryption. Resolves with whether that worked. */
async function revertConversion(conversionId: string): Promise<boolean> {
  try {
    await steer("cancel", conversionId);
    return true;
  } catch (error) {
    // The conversion has ended elsewhere while the question was open. The next load shows the result.
    if (error instanceof ConversionRefused) return true;
    reportCaughtError(error);
    await new Promise<void>((resolve) => {
      showHardMessage(
        lang("[[The change could not be undone. Please check your connection, and try again. =encutf]]"),
        resolve,
      );
    });
    return false;
  }
}
