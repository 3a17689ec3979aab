/** Turns encryption off without converting anything, for an account whose key hasn't been used yet. */
import { codeOf } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { applyKeyChange } from "../../encryption/index.ts";
import { callProcedure, ProcedureError } from "../../server/requests/index.ts";
import { account, announceAccountChange } from "../../server/state/index.ts";

/** The server's code if something is already encrypted with the key */
const IS_USED = "password_needed";

/**
 * Turns off encryption that was never used. Returns whether the account is still open. "told": the key is kept because
 * the bookmarks couldn't be read without it, and the user has been told where to decrypt them.
 */
export async function turnOffUnusedEncryption(isCurrent: () => boolean): Promise<boolean | "told"> {
  try {
    const fields = { sync: () => account.sync, value: "0" } as const;
    const keys = await callProcedure("endToEndSwitch", fields, { ofAccount: true, appliesEvents: true });
    if (!isCurrent()) return false;
    await announceAccountChange("encryption", { step: "key-changes" }, true);
    await applyKeyChange({ ...keys, key: null }, { remember: false });
    document.body.classList.remove("e2ee");
    await announceAccountChange("encryption", { step: "key-changed" }, true);
    return isCurrent();
  } catch (error) {
    if (!(error instanceof ProcedureError)) throw error;
    if (codeOf(error) !== IS_USED) {
      console.warn("Unable to disable onboarding encryption.", error);
      return false;
    }
    if (isCurrent()) {
      const text =
        "[[Your bookmarks are encrypted with your key, so encryption stays on for now. You can decrypt them later, in the settings under Security. =obsead]]";
      showHardMessage(lang(text));
    }
    return "told";
  }
}
