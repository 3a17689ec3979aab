/** What a click on a link does: it shows the details or, on public collections with that setting, opens the address. */
import { isWebAddress, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { COLLECTION_PATH, type CollectionSettings } from "../../../shared/protocol/index.ts";
import { isScriptUrl } from "../../bookmarks/index.ts";
import { pageOrigin } from "../../core/addresses/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { account, isOn, isPublicPage, resolveAppLink, settingValue } from "../../server/state/index.ts";

export type OpenBehavior = "details" | "new-tab" | "current-tab";

/** The settings of the open collection for clicks */
function collectionOptions(): Readonly<Record<string, unknown>> {
  return (account.settings as Partial<CollectionSettings>).options ?? {};
}

/** What a click does on the open public collection; always "details" on an account's own page */
export function publicOpenBehavior(): OpenBehavior {
  const chosen = isPublicPage() ? collectionOptions()["openBehavior"] : undefined;
  return chosen === "new-tab" || chosen === "current-tab" ? chosen : "details";
}

/** Whether clicks open a link's address, either instead of its details or together with them */
export function directLinkOpenEnabled(): boolean {
  if (isPublicPage()) return publicOpenBehavior() !== "details" || isOn(collectionOptions()["autoOpenBookmark"]);
  return isOn(settingValue("autoOpenBookmark"));
}

/** Whether the browser may open a link on a click: the link contains no code and doesn't refer to the open account. */
export function mayFollowLink({ is_url, value }: StackRecord): boolean {
  return is_url === LINK && directLinkOpenEnabled() && !isScriptUrl(value) && !resolveAppLink(value);
}

/**
 * Whether an address may replace our page in this tab. Of our own pages, only public collections may: a link must not
 * lead to a page where a single click signs somebody in or out.
 */
function mayTakeTab(address: string): boolean {
  const { origin, pathname } = new URL(address);
  return origin !== pageOrigin || pathname.startsWith(COLLECTION_PATH);
}

/**
 * Whether an address should replace our page in this tab. This only happens in browsers, and if the user has chosen it.
 * The desktop application has no tabs.
 */
export function opensInThisTab(address: string): boolean {
  const isWanted = isPublicPage() ? publicOpenBehavior() === "current-tab" : !isOn(settingValue("openLinksInNewTab"));
  return isWanted && isOutsideDesktop && isWebAddress(address) && mayTakeTab(address);
}

/** Whether a click opens the address and nothing else. This only applies to web pages. */
export function opensLinkDirectly(record: StackRecord, { shiftKey = account.boolShiftDown } = {}): boolean {
  return !shiftKey && isWebAddress(record.value) && publicOpenBehavior() !== "details" && mayFollowLink(record);
}
