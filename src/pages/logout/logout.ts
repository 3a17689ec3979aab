/**
 * Signs an account out on this device, at "/logout/index/acc/" and its hash. Whoever leads here has put away first what the
 * device keeps of the account.
 */
import { showHardMessage } from "../../core/notices/index.ts";
import { forward, type RouteParams } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { forgetLastAccount, isAccountHash } from "../../server/last-account/index.ts";
import { callProcedure, invalidateAccountRequests, mayLeave, SessionStore } from "../../server/requests/index.ts";
import { forgetKeptTexts } from "../../server/state/index.ts";
import { tellWindowsOf } from "../../server/sync/index.ts";

const FAILURE = "[[You could not be logged out. Please try again. =ir6ege]]";

/** The route's action. */
export async function logout({ acc: hash }: RouteParams): Promise<void> {
  installDesktopShell();
  if (!isAccountHash(hash)) {
    forward("/accounts");
    return;
  }
  let isLeft = false;
  document.body.addEventListener("unload", () => (isLeft = true), { once: true });
  // Afterwards nobody could save it any more, and nothing of it stays on the device.
  if (!(await mayLeave({ withKept: true }))) {
    if (!isLeft) forward(`/${hash}`);
    return;
  }
  // Nothing that is still on its way belongs to an account any more.
  invalidateAccountRequests(hash);
  const answer = await callProcedure("logout", {}).catch(() => undefined);
  if (answer?.success === "true") {
    forgetLastAccount();
    await forgetKeptTexts(hash);
    if (answer.token) await SessionStore.write(answer.token);
    // They would show the account until they next ask.
    tellWindowsOf(hash);
    if (!isLeft) forward("/accounts");
  } else if (!isLeft) {
    // There is nothing to see here: the account is still open to its user.
    showHardMessage(lang(answer?.message || FAILURE), () => forward(`/${hash}`));
  }
}
