/**
 * The folder or item that is named after the "#" in the page's address, and the buttons that set it. While a document
 * fills the window, the address also keeps the previous name.
 */
import {
  decodeFolderToken,
  encodeFolderId,
  locateStackItem,
  parseFolderLinkHash,
  replaceLocationHash,
} from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, folderAppLink, isPublicPage } from "../../server/state/index.ts";
import { barStackId } from "../panels/bar-button.ts";
import { collectionNameOfItem, collectionPageAddress } from "./collection-page.ts";

const BUTTON = "folderLinkButton";

export function folderHashToken(id: number): string {
  return `~/${encodeFolderId(id)}`;
}

/** Returns the id in the page's address, or 0. */
export function currentFolderHashId(): number {
  return parseFolderLinkHash(location.hash)?.id ?? decodeFolderToken(location.hash);
}

export function hasFolderHash(): boolean {
  return currentFolderHashId() > 0;
}

/** Removes the item from the address, without an entry in the browser's history. */
export function clearFolderHash(): void {
  replaceLocationHash("");
}

/** Returns the id of the folder in the page's address, even while a document fills the window. */
export function folderIdFromHash(): number {
  return decodeFolderToken(parseFolderLinkHash(location.hash)?.previous ?? location.hash);
}

/** Returns the address that opens an item later or for other users. Without an id, returns that of the page. */
export function folderLinkAddress(id: number): string {
  if (id && !isPublicPage()) {
    const record = locateStackItem(account.stack, id)?.item;
    const collection = record && collectionNameOfItem(record);
    return collection ? `${collectionPageAddress(collection)}#${folderHashToken(id)}` : folderAppLink(id);
  }
  const { origin, pathname, search } = location;
  return `${origin}${pathname}${search}${id ? `#${folderHashToken(id)}` : ""}`;
}

/** Updates the link buttons of all panels. */
export function updateFolderHashButtons(): void {
  for (const button of document.querySelectorAll<HTMLAnchorElement>(`.${BUTTON}`)) updateFolderLinkButton(button);
}

/** Shows whether a button's item is the one in the page's address. */
export function updateFolderLinkButton(button: HTMLAnchorElement): void {
  const id = barStackId(button);
  const named = folderIdFromHash();
  const isDisabled = !id && !named;
  button.classList.add(BUTTON);
  button.classList.toggle("toggled", id > 0 && id === named);
  button.ariaDisabled = String(isDisabled);
  button.draggable = !isDisabled;
  if (isDisabled) {
    button.removeAttribute("href");
    button.tabIndex = -1;
  } else {
    button.href = folderLinkAddress(id);
    button.removeAttribute("tabindex");
  }
  // This name is used when the button is dragged to a browser.
  const { nickname, value } = locateStackItem(account.stack, id)?.item ?? {};
  button.querySelector(".folderLinkName")!.textContent = nickname || value || account.name || lang("[[Home =d6a10b]]");
}
