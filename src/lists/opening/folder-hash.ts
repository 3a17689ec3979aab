/**
 * The folder or item that the page's address names behind its "#", and the buttons that put it there. A document that fills
 * the window keeps the name that stood there before.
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
import { collectionAround, collectionPage } from "./collection-page.ts";

const BUTTON = "folderLinkButton";

export function folderHashToken(id: number): string {
  return `~/${encodeFolderId(id)}`;
}

/** The id that the address names, or 0. */
export function currentFolderHashId(): number {
  return parseFolderLinkHash(location.hash)?.id ?? decodeFolderToken(location.hash);
}

export function hasFolderHash(): boolean {
  return currentFolderHashId() > 0;
}

/** Takes the name out of the address, without a step of the history. */
export function clearFolderHash(): void {
  replaceLocationHash("");
}

/** The folder that the address names, also behind a document that fills the window. */
export function hashFolder(): number {
  return decodeFolderToken(parseFolderLinkHash(location.hash)?.previous ?? location.hash);
}

/** The address under which others, or the same person later, open an item; without an id that of the page. */
export function folderLinkAddress(id: number): string {
  if (id && !isPublicPage()) {
    const record = locateStackItem(account.stack, id)?.item;
    const collection = record && collectionAround(record);
    return collection ? `${collectionPage(collection)}#${folderHashToken(id)}` : folderAppLink(id);
  }
  const { origin, pathname, search } = location;
  return `${origin}${pathname}${search}${id ? `#${folderHashToken(id)}` : ""}`;
}

/** Refreshes the link buttons of all panels. */
export function updateFolderHashButtons(): void {
  for (const button of document.querySelectorAll<HTMLAnchorElement>(`.${BUTTON}`)) updateFolderLinkButton(button);
}

/** Shows whether a button's item is the one that the address names. */
export function updateFolderLinkButton(button: HTMLAnchorElement): void {
  const id = barStackId(button);
  const named = hashFolder();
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
  // Whoever drags the button away takes this name along.
  const { nickname, value } = locateStackItem(account.stack, id)?.item ?? {};
  button.querySelector(".folderLinkName")!.textContent = nickname || value || account.name || lang("[[Home =d6a10b]]");
}
