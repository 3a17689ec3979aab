/** Deletes an account permanently, after asking for a phrase and its password. */
import type { PasswordRefusal } from "../../../shared/protocol/index.ts";
import { askPassword, type Refusal } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { confirmByTyping } from "../../lists/index.ts";
import { callNow, isRefused, SessionStore } from "../../server/requests/index.ts";
import { AppState } from "../../server/state/index.ts";
import { notifyWindowsOf } from "../../server/sync/index.ts";
import { leaveDeletedAccount } from "./forget-account.ts";

/** The same in every language */
const PHRASE = "delete my account";

const QUESTION =
  "[[Everything in it will be deleted on all your devices, and nobody can bring it back. To delete your account, type: delete my account =acdelq]]";
const LOCKED_QUESTION =
  "[[Without its key nobody can read what is in this account. You can still delete it, with everything in it, on all your devices. To do so, type: delete my account =acdell]]";

export interface DeletionOptions {
  /** Where the request comes from: "account-unlock" means that the account is known, but its key is missing. */
  source?: "account-unlock";
  /** Called if the user cancels, so the account stays. */
  onCancel?(): void;
}

/** Asks whether to delete the account that is open or about to open, and does so. */
export function askToDeleteAccount({ onCancel, source }: DeletionOptions = {}): void {
  const { hash = "" } = AppState.bookmarks;
  let isConfirmed = false;
  const dialog = confirmByTyping(lang(source === "account-unlock" ? LOCKED_QUESTION : QUESTION), {
    title: lang("[[Delete Account =b818be]]"),
    word: PHRASE,
    hint: lang("[[Type “delete my account”, or cancel. =acdelh]]"),
    async remove() {
      isConfirmed = true;
    },
  });
  // Every way of closing the question calls this.
  const { close } = dialog;
  dialog.close = () => {
    close.call(dialog);
    if (isConfirmed) void askForPassword(hash, onCancel);
    else onCancel?.();
  };
}

async function askForPassword(hash: string, onCancel?: () => void): Promise<void> {
  const isDone = await askPassword({
    text: lang("[[To delete your account, enter its password. =acdelp]]"),
    label: lang("[[Delete Account =b818be]]"),
    failure: "[[Unable to delete account. =g42pkf]]",
    isDestructive: true,
    send: terminate,
  });
  if (!isDone) {
    onCancel?.();
    return;
  }
  notifyWindowsOf(hash);
  await leaveDeletedAccount(hash);
}

async function terminate(pass: string): Promise<Refusal | undefined> {
  const answer = await callNow("terminate", { pass });
  if (isRefused(answer)) return answer as PasswordRefusal;
  if ("token" in answer && answer.token) await SessionStore.write(answer.token);
  return undefined;
}
