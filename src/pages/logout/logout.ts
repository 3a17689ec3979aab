/**
 * Signs an account out on this device, at "/logout/index/acc/" followed by its hash. What the device stores of the
 * account has to be deleted before.
 */
import { showHardMessage } from "../../core/notices/index.ts";
import { forward, type RouteParams } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { forgetLastAccount, isAccountHash } from "../../server/last-account/index.ts";
import { callProcedure, invalidateAccountRequests, mayLeave, SessionStore } from "../../server/requests/index.ts";
import { deleteUnsavedTexts } from "../../server/state/index.ts";
import { notifyWindowsOf } from "../../server/sync/index.ts";

const FAILURE = "[[You could not be logged out. Please try again. =ir6ege]]";

/** The route's action */
export async function logout({ acc: hash }: RouteParams): Promise<void> {
  installDesktopShell();
  if (!isAccountHash(hash)) {
    forward("/accounts");
    return;
  }
  let isLeft = false;
  document.body.addEventListener("unload", () => (isLeft = true), { once: true });
  // After signing out, unsaved changes can't be saved any more, and nothing of the account stays on the device.
  if (!(await mayLeave({ withKept: true }))) {
    if (!isLeft) forward(`/${hash}`);
    return;
  }
  // Pending requests no longer belong to any account.
  invalidateAccountRequests(hash);
  const answer = await callProcedure("logout", {}).catch(() => undefined);
  if (answer?.success === "true") {
    forgetLastAccount();
    await deleteUnsavedTexts(hash);
    if (answer.token) await SessionStore.write(answer.token);
    // Otherwise they would show the account until their next ping.
    notifyWindowsOf(hash);
    if (!isLeft) forward("/accounts");
  } else if (!isLeft) {
    // This page has no content, and the account is still open, so return to it.
    showHardMessage(lang(answer?.message || FAILURE), () => forward(`/${hash}`));
  }
}
