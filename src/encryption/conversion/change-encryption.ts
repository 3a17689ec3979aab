/**
 * Turns the open account's encryption on or off, or changes its key, and starts converting its items. Nothing changes
 * until the server has agreed.
 */
import type { PostOf } from "../../../shared/protocol/index.ts";
import { lacksNetwork } from "../../core/addresses/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import {
  type CallAnswer,
  callProcedure,
  createReadGuard,
  ProcedureError,
  WriteRefused,
} from "../../server/requests/index.ts";
import { AppState, announceAccountChange, waitForSaves } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
import { applyKeyChange } from "../keys/account-keys.ts";
import { conversionLock } from "./conversion-lock.ts";
import { ConversionRefused, steer } from "./conversion-requests.ts";
import type { EncryptionConversionView } from "./conversion-view.ts";
import { loadConversionView } from "./load-view.ts";

export interface EncryptionChange {
  /** The same for all attempts, so that a change whose answer was lost happens only once. */
  request_id: string;
  /** The account's password, which the server checks again */
  password: string;
  /** The new key with its check value, from `makeKey`. If omitted, encryption is turned off. */
  newKey?: { key: CryptoKey; keyCheck: string };
  /** Whether to store the new key on this device. It can then be exported. */
  remember?: boolean;
  /**
   * Called if the server doesn't answer but may have made the change. The request is repeated until there is an answer.
   */
  onNoAnswer?(): unknown;
  /** Called when the account has its new key or none, before the conversion is shown. */
  onSwitched?(): unknown;
  /** Aborted when the user cancels. If the server makes the change nevertheless, it is undone. */
  signal?: AbortSignal;
}

/** Thrown if the account's encryption hasn't changed. The message is for the user; our own are markers. */
export class EncryptionUnchanged extends Error {}

/** The delay before an unanswered request is repeated, in milliseconds */
const RETRY_DELAY = 3000;

/**
 * Sends a change of the key. Until it is known whether the server has made the change, neither key may be discarded.
 * Resolves with undefined if the user has canceled before there was an answer.
 */
async function postSwitch(
  post: PostOf<"endToEndSwitch"> & { request_id: string },
  { onNoAnswer, signal }: Pick<EncryptionChange, "onNoAnswer" | "signal">,
): Promise<CallAnswer<"endToEndSwitch"> | undefined> {
  signal?.throwIfAborted();
  const guard = createReadGuard();
  do {
    try {
      // The signal doesn't end this request, because the server may already have it.
      return await callProcedure("endToEndSwitch", post, { sync: "user", isRepeatedLater: true });
    } catch (error) {
      if (error instanceof WriteRefused) {
        const { answer } = error;
        throw new EncryptionUnchanged(answer.error || answer.failure || error.message, { cause: error });
      }
      if (!(error instanceof ProcedureError) || error.isFinal) throw error;
    }
    onNoAnswer?.();
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY));
    guard.requireCurrent();
  } while (!signal?.aborted);
  return undefined;
}

/**
 * Restores the account's key before anything is converted, if the server has changed it. This is repeated until there is
 * an answer, because the next page that finds the conversion would continue it.
 */
async function undoSwitch(): Promise<void> {
  const guard = createReadGuard();
  for (;;) {
    try {
      const { conversion } = await steer("status");
      if (conversion && conversion.phase !== "done") await steer("cancel", conversion.id);
      return;
    } catch (error) {
      if (error instanceof ConversionRefused || codeOf(error) === REQUEST_CANCELED) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY));
    guard.requireCurrent();
  }
}

/**
 * Resolves with the view of the conversion when that has started. Rejects with an `EncryptionUnchanged` if the server
 * refuses, if there are unsaved changes, or if another window is converting the account.
 */
export async function changeEncryption(change: EncryptionChange): Promise<typeof EncryptionConversionView> {
  const { newKey, onSwitched, password, remember = false, request_id, signal } = change;
  // Without a network, the dialog has to stay open. If this page already has the lock, it's still undoing a change that
  // the user has canceled, and would undo this one, too.
  if (lacksNetwork() || conversionLock.isHeld) {
    throw new EncryptionUnchanged("[[Dovenix can’t reach its server right now. =encoff]]");
  }
  if (!(await conversionLock.take())) {
    throw new EncryptionUnchanged("[[Another window is already changing the encryption of this account. =encano]]");
  }
  try {
    // This must come first, because text typed later could no longer be saved.
    const isWritten = await encryptionHooks.flushTextDocuments?.(true).then(
      () => true,
      () => false,
    );
    if (isWritten === false || (await waitForSaves({ withDrafts: false, withKept: true }))) {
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
      change,
    );
    if (!answer || signal?.aborted) {
      await undoSwitch();
      throw canceledRequestError();
    }
    // Everything decrypted with the old key must be discarded before there is a new one.
    await announceAccountChange("encryption", { step: "key-changes" }, true);
    await applyKeyChange({ ...answer, key: newKey?.key ?? null }, { remember });
    // Changes that other windows made before the switch must be in the tree before it is converted.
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
