/** What a click on a link does: it shows the details, or on public collections whose owner wants it so, opens the address. */

import { isWebAddress, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { COLLECTION_PATH, type CollectionSettings } from "../../../shared/protocol/index.ts";
import { isScriptUrl } from "../../bookmarks/index.ts";
import { pageOrigin } from "../../core/addresses/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { account, isOn, isPublicPage, resolveAppLink, settingValue } from "../../server/state/index.ts";

export type OpenBehavior = "details" | "new-tab" | "current-tab";

/** What the administrators of the open collection have chosen for clicks. */
function collectionOptions(): Readonly<Record<string, unknown>> {
  return (account.settings as Partial<CollectionSettings>).options ?? {};
}

/** What a click does on the open public collection; on an account's own page always "details". */
export function publicOpenBehavior(): OpenBehavior {
  const chosen = isPublicPage() ? collectionOptions()["openBehavior"] : undefined;
  return chosen === "new-tab" || chosen === "current-tab" ? chosen : "details";
}

/** Whether clicks open the address, in place of the details or apart from them. */
export function directLinkOpenEnabled(): boolean {
  if (isPublicPage()) return publicOpenBehavior() !== "details" || isOn(collectionOptions()["autoOpenBookmark"]);
  return Number(account.settings.config?.["autoOpenBookmark"]) === 1;
}

/** Whether a click may leave a link to the browser: it is neither code nor a place in the open account. */
export function mayFollowLink({ is_url, value }: StackRecord): boolean {
  return is_url === LINK && directLinkOpenEnabled() && !isScriptUrl(value) && !resolveAppLink(value);
}

/**
 * Whether the address may take our page's place in the tab. Of our own pages only public collections may: others wait
 * there for a click that lets somebody into an account, or sign one out.
 */
function mayTakeTab(address: string): boolean {
  const { origin, pathname } = new URL(address);
  return origin !== pageOrigin || pathname.startsWith(COLLECTION_PATH);
}

/**
 * Whether people want an address in place of our page, and it may go there: in a browser, and only where that was chosen. The
 * desktop application has no tabs.
 */
export function takesThisTab(address: string): boolean {
  const isWanted = isPublicPage() ? publicOpenBehavior() === "current-tab" : !isOn(settingValue("openLinksInNewTab"));
  return isWanted && isOutsideDesktop && isWebAddress(address) && mayTakeTab(address);
}

/** Whether a click opens the address and nothing else. Only web pages take a public collection's place. */
export function opensLinkDirectly(record: StackRecord, { shiftKey = account.boolShiftDown } = {}): boolean {
  return !shiftKey && isWebAddress(record.value) && publicOpenBehavior() !== "details" && mayFollowLink(record);
}
