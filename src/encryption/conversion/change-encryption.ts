/**
 * Turns the open account's encryption on, off or over to another key, and begins to convert its items. The server decides: until it has
 * agreed, everything is as before.
 */
import type { PostOf } from "../../../shared/protocol/index.ts";
import {
  type CallAnswer,
  callProcedure,
  createReadGuard,
  ProcedureError,
  WriteRefused,
} from "../../server/requests/index.ts";
import { AppState, announceAccountChange, settleUnsaved } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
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
  /** Told when the server may have the switch, but doesn't answer. It is posted until there is an answer. */
  onSilence?(): unknown;
  /** Told when the account has its new key, or none, and before the conversion shows. */
  onSwitched?(): unknown;
}

/** Why the account's encryption stays as it is. The message is for people, a marker where it is ours. */
export class EncryptionUnchanged extends Error {}

/** How long a switch without an answer waits before it is posted again, in milliseconds. */
const AGAIN_AFTER = 3000;

/** Posts a switch. While nobody knows whether the server has it, neither key may be given up. */
async function postSwitch(
  post: PostOf<"endToEndSwitch"> & { request_id: string },
  onSilence?: () => unknown,
): Promise<CallAnswer<"endToEndSwitch">> {
  const guard = createReadGuard();
  for (;;) {
    try {
      return await callProcedure("endToEndSwitch", post, { sync: "user" });
    } catch (error) {
      if (error instanceof WriteRefused) {
        const { answer } = error;
        throw new EncryptionUnchanged(answer.error || answer.failure || error.message, { cause: error });
      }
      if (!(error instanceof ProcedureError) || error.isFinal) throw error;
    }
    onSilence?.();
    await new Promise((resolve) => setTimeout(resolve, AGAIN_AFTER));
    guard.requireCurrent();
  }
}

/**
 * Resolves with the view of the conversion once that has begun. Rejects with an `EncryptionUnchanged` when the server refuses, and
 * while words aren't saved or another window converts the account.
 */
export async function changeEncryption(change: EncryptionChange): Promise<typeof EncryptionConversionView> {
  const { newKey, onSilence, onSwitched, password, remember = false, request_id } = change;
  // Whoever is asked to wait for the network has to stay in the dialog.
  if (!navigator.onLine) throw new EncryptionUnchanged("[[Dovenix can’t reach its server now. =encoff]]");
  if (!(await conversionLock.take())) {
    throw new EncryptionUnchanged("[[Another window is changing the encryption of this account already. =encano]]");
  }
  try {
    // First of all: what is typed from here on could no longer be saved.
    const isWritten = await encryptionHooks.flushTextDocuments?.(true).then(
      () => true,
      () => false,
    );
    if (isWritten === false || (await settleUnsaved({ withKept: true }))) {
      throw new EncryptionUnchanged(
        "[[Some changes are not saved yet. Please try again when Dovenix reaches its server. =encuns]]",
      );
    }
    const view = await loadConversionView();
    const answer = await postSwitch(
      {
        request_id,
        rollback_supported: "1",
        value: newKey ? "1" : "0",
        password,
        ...(newKey && { key_check: newKey.keyCheck }),
      },
      onSilence,
    );
    // What was opened with the key so far is forgotten before there is another one.
    await announceAccountChange("encryption", { step: "key-changes" }, true);
    await takeOverKeys({ ...answer, key: newKey?.key ?? null }, { remember });
    // What other windows have changed before the switch belongs into the tree before it is converted.
    await AppState.bookmarks.proc!.sync.generalUpdate!(answer);
    onSwitched?.();
    await view.open();
    return view;
  } catch (error) {
    conversionLock.release();
    void encryptionHooks.unlockTextDocuments?.();
    throw error;
  }
}
