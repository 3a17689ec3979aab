/**
 * Turns the open account's encryption on, off or over to another key, and begins to convert its items. The server decides: until it has
 * agreed, everything is as before.
 */
import { callProcedure } from "../../server/requests/index.ts";
import { AppState, announceAccountChange, settleUnsaved } from "../../server/state/index.ts";
import { takeOverKeys } from "../keys/account-keys.ts";
import { conversionLock } from "./conversion-lock.ts";
import type { EncryptionConversionView } from "./conversion-view.ts";
import { loadConversionView } from "./load-view.ts";

export interface EncryptionChange {
  /** The same for every try: a switch whose answer was lost happens only once. */
  request_id: string;
  /** The account's password, which the server checks once more. */
  password: string;
  /** The new key with its check, as `makeKey` makes them; nothing turns encryption off. */
  newKey?: { key: CryptoKey; keyCheck: string };
  /** Whether this device remembers the new key, which may be exported then. */
  remember?: boolean;
}

/**
 * Resolves with the view of the conversion once that has begun. Rejects with the server's refusal, and while words aren't saved or
 * another window converts the account.
 */
export async function changeEncryption(change: EncryptionChange): Promise<typeof EncryptionConversionView> {
  const { newKey, password, remember = false, request_id } = change;
  if (!(await conversionLock.take())) throw new Error("Another window converts the account.");
  try {
    if (await settleUnsaved({ withKept: true })) throw new Error("Some changes are not saved yet.");
    const view = await loadConversionView();
    const answer = await callProcedure(
      "endToEndSwitch",
      {
        request_id,
        rollback_supported: "1",
        value: newKey ? "1" : "0",
        password,
        ...(newKey && { key_check: newKey.keyCheck }),
      },
      { sync: "user" },
    );
    // What was opened with the key so far is forgotten before there is another one.
    await announceAccountChange("encryption", { step: "key-changes" }, true);
    await takeOverKeys({ ...answer, key: newKey?.key ?? null }, { remember });
    // What other windows have changed before the switch belongs into the tree before it is converted.
    await AppState.bookmarks.proc!.sync.generalUpdate!(answer);
    await view.open();
    return view;
  } catch (error) {
    conversionLock.release();
    throw error;
  }
}
