/**
 * Loads pictures from other servers through the account server, because pages don't load them directly. Only for
 * accounts that aren't encrypted.
 */
import { MAX_ICON_BYTES } from "../../core/images/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { canServerReadPages, isPublicPage } from "../../server/state/index.ts";
import { isCurrent, takeSnapshot } from "./account-snapshot.ts";

const LONGEST = 4 * Math.ceil(MAX_ICON_BYTES / 3) + 40;
const PICTURE = /^data:image\/(?:png|jpeg);base64,[A-Za-z0-9+/=]+$/;

/**
 * The picture at an address, or the icon of the web page there, as a data URL; "" if there is none or the account
 * doesn't allow it
 */
export async function fetchProxyIcon(address: string): Promise<string> {
  if (isPublicPage() || !canServerReadPages()) return "";
  const snapshot = await takeSnapshot();
  if (!snapshot) return "";
  const answer = await callProcedure("proxy_icon", { url: address }, { ofAccount: true });
  if (isPublicPage() || !(await isCurrent(snapshot)) || !("icon" in answer)) return "";
  // Checks the length first, because matching megabytes against the pattern takes time.
  return answer.icon.length <= LONGEST && PICTURE.test(answer.icon) ? answer.icon : "";
}
