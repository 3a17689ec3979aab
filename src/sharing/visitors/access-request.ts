/**
 * Asks the owner of a public collection for access, for its visitor. Visitors who aren't signed in have to sign in
 * first.
 */
import { isYes } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { forward } from "../../core/routing/index.ts";
import { syncStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { reloadForRefresh } from "../../server/requests/index.ts";
import { ACCESS_REQUEST_HASH } from "../../server/return-address/index.ts";
import { AppState } from "../../server/state/index.ts";
import { savePublicAccessRequest, sendPublicAccessRequest } from "../index.ts";

type RequestedRole = "read" | "write";

/** Sends the request and shows the result. `needsLogin`: the visitor is known to be signed out. */
export async function requestAccess(role: RequestedRole, needsLogin = false): Promise<void> {
  const apiUrl = AppState.bookmarks.url!();
  if (needsLogin) return askAfterLogin(apiUrl, role);
  try {
    const answer = await sendPublicAccessRequest({ apiUrl, role });
    if (AppState.bookmarks.unloading) return undefined;
    if (isYes(answer.login_required) || isYes(answer.account_required)) return askAfterLogin(apiUrl, role);
    if (isYes(answer.already_has_access)) {
      // Access was granted after the page was loaded.
      showHardMessage(lang("[[You already have this access. =d7u0da1]]"), reloadForRefresh);
      return undefined;
    }
    showHardMessage(
      lang(
        isYes(answer.requests_closed)
          ? "[[Access requests are disabled for this Collection. =dtv4els]]"
          : isYes(answer.success)
            ? "[[The owner has your request. You can come back here once it is approved. =pbrsnt]]"
            : "[[Your request could not be sent. Please try again. =pbrfail]]",
      ),
    );
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return undefined;
    showHardMessage(lang("[[Your request could not be sent. Please try again. =pbrfail]]"));
  }
  return undefined;
}

/** The accounts page sends the request for the account selected there, and then returns. */
async function askAfterLogin(apiUrl: string, role: RequestedRole): Promise<void> {
  const { hash, pathname, search } = location;
  try {
    await savePublicAccessRequest({ apiUrl, returnUrl: pathname + search + hash, role });
  } catch (error) {
    syncStorageArea.handleError(error);
    showHardMessage(lang("[[Your request could not be saved on this device. Please try again. =pbrkep]]"));
    return;
  }
  if (!AppState.bookmarks.unloading) forward(`/accounts${ACCESS_REQUEST_HASH}`);
}
