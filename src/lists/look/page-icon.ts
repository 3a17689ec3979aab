/** The icon of the browser tab: a public collection shows its own, every other page ours. */
import { serverAddress } from "../../core/addresses/index.ts";
import { resolveAvatarUrl } from "../../core/images/index.ts";
import { type BookmarksState, isOn } from "../../server/state/index.ts";

const OWNERS = "data-owner-icon";

/** The page's original icon links, kept while a collection's icon is shown */
const ownIcons = new WeakMap<Document, Element[]>();

/** Shows the icon of the loaded account or collection. Returns its address, "" for our own icon. */
export function setPageFaviconFromOwner(
  { icon, icon_custom, layout }: Pick<BookmarksState, "icon" | "layout" | "icon_custom">,
  contentOrigin: string = serverAddress,
  page: Document = document,
): string {
  const address = layout === "public" && icon && isOn(icon_custom) ? resolveAvatarUrl(icon, contentOrigin) : "";
  const shown = page.head.querySelector<HTMLLinkElement>(`link[${OWNERS}]`);
  if (!address) {
    shown?.remove();
    page.head.append(...(ownIcons.get(page) ?? []));
    ownIcons.delete(page);
    return "";
  }
  if (!ownIcons.has(page)) {
    const own = [...page.head.querySelectorAll(`link[rel~="icon"]:not([${OWNERS}])`)];
    for (const link of own) link.remove();
    ownIcons.set(page, own);
  }
  const link = shown ?? page.createElement("link");
  link.rel = "icon";
  link.setAttribute(OWNERS, "");
  if (link.getAttribute("href") !== address) link.href = address;
  if (!shown) page.head.append(link);
  return address;
}
