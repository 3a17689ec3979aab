/** Deletes an account's data from this device before the user leaves it. */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { forgetKeys, isSealedAccount } from "../../server/state/index.ts";

/**
 * Deletes an account's keys from this device. Returns whether that worked. If it didn't, the user can still sign out.
 */
export async function clearDevice(hash: string): Promise<boolean> {
  const isSealed = isSealedAccount();
  // If the account isn't encrypted, there can't be a key left.
  return (await forgetKeys(hash)) || !isSealed;
}

const KEY_WARNINGS = {
  here: "[[This device will then forget your encryption key. Make sure you have it: if you lose the key, you lose your bookmarks. =lokeyw]]",
  elsewhere:
    "[[The other devices will then forget your encryption key. Make sure you have it: if you lose the key, you lose your bookmarks. =lokeyo]]",
};

/**
 * Adds a warning before the user signs out of an encrypted account, here or on all other devices, about the keys that
 * will be deleted.
 */
export function withKeyWarning(question: string, where: keyof typeof KEY_WARNINGS = "here"): string {
  return isSealedAccount() ? `${question} ${lang(KEY_WARNINGS[where])}` : question;
}

/** Tells the user what couldn't be deleted. */
export function warnAboutRemainingData(onClose?: () => void): void {
  const text =
    "[[Dovenix could not remove your account’s key from this device. Anyone who uses the device may still find it. =lokept]]";
  showHardMessage(lang(text), onClose);
}
