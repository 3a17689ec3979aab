/** Puts away what this device keeps of an account that somebody leaves. */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { forgetKeys } from "../../server/state/index.ts";

/** Forgets an account's keys. Answers whether it could: nobody is kept in an account for that. */
export async function clearDevice(hash: string): Promise<boolean> {
  try {
    await forgetKeys(hash);
    return true;
  } catch (error) {
    reportCaughtError(error);
    return false;
  }
}

/** Tells what has stayed. */
export function tellWhatIsLeft(onClose?: () => void): void {
  const text =
    "[[Dovenix could not remove the key of your account from this device. Whoever uses the device may still find it. =lokept]]";
  showHardMessage(lang(text), onClose);
}
