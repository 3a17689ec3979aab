/** Puts away what this device keeps of an account that somebody leaves. */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { forgetKeys, isSealedAccount } from "../../server/state/index.ts";

/** Forgets an account's keys. Answers whether it could: nobody is kept in an account for that. */
export async function clearDevice(hash: string): Promise<boolean> {
  const isSealed = isSealedAccount();
  // Where nothing is encrypted, no key has stayed.
  return (await forgetKeys(hash)) || !isSealed;
}

const KEY_WARNINGS = {
  here: "[[This device forgets your encryption key then. Make sure that you have it: whoever loses the key loses the bookmarks. =lokeyw]]",
  elsewhere:
    "[[The other devices forget your encryption key then. Make sure that you have it: whoever loses the key loses the bookmarks. =lokeyo]]",
};

/** Says before somebody leaves an encrypted account, here or on all other devices, what that takes away. */
export function withKeyWarning(question: string, where: keyof typeof KEY_WARNINGS = "here"): string {
  return isSealedAccount() ? `${question} ${lang(KEY_WARNINGS[where])}` : question;
}

/** Tells what has stayed. */
export function tellWhatIsLeft(onClose?: () => void): void {
  const text =
    "[[Dovenix could not remove the key of your account from this device. Whoever uses the device may still find it. =lokept]]";
  showHardMessage(lang(text), onClose);
}
