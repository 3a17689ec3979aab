/** The button that copies the link to an item, and adds the item to the page's address or removes it from there */
import {
  buildFolderLinkHash,
  locateStackItem,
  parseFolderLinkHash,
  replaceLocationHash,
} from "../../../shared/bookmarks/index.ts";
import { resolveAppUrl } from "../../core/addresses/index.ts";
import { lang } from "../../core/texts/index.ts";
import { copyTextWithTooltip } from "../../core/ui/index.ts";
import { account } from "../../server/state/index.ts";
import { barStackId, renderBarButton } from "../panels/bar-button.ts";
import { collectionNameOfItem } from "./collection-page.ts";
import {
  clearFolderHash,
  currentFolderHashId,
  folderHashToken,
  folderIdFromHash,
  folderLinkAddress,
  updateFolderHashButtons,
  updateFolderLinkButton,
} from "./folder-hash.ts";
import { openFolderHashFromRoot } from "./open-folder-hash.ts";

/** Adds the button to a bar. `isCurrent` returns whether the bar still belongs to the open item. */
export function addFolderLinkButton(bar: HTMLElement, isCurrent: () => boolean): void {
  const button = document.createElement("a");
  renderBarButton(button, "link", lang("[[Copy link =lstcpl]]"));
  const name = document.createElement("span");
  name.className = "folderLinkName";
  name.translate = false;
  button.append(name);
  bar.append(button);
  updateFolderLinkButton(button);

  const isDisabled = () => button.ariaDisabled === "true";
  for (const type of ["dragstart", "drag", "dragend"]) {
    button.addEventListener(type, (event) => {
      // The lists would otherwise treat the button as a row.
      event.stopPropagation();
      if (isDisabled()) event.preventDefault();
    });
  }
  button.addEventListener("click", (event) => {
    event.preventDefault();
    event.stopPropagation();
    if (!isCurrent() || isDisabled()) return;
    const id = barStackId(button);
    if (id) void copyTextWithTooltip(resolveAppUrl(folderLinkAddress(id)), event, { placement: "element" });
    const record = locateStackItem(account.stack, id)?.item;
    // Items of other accounts have no address in this one.
    if (!record || !collectionNameOfItem(record)) nameInAddress(id);
  });
}

/** Puts an item into the page's address. Removes it if it is already there, and for the root folder. */
function nameInAddress(id: number): void {
  const link = parseFolderLinkHash(location.hash);
  if (link) {
    const previous = id && id !== folderIdFromHash() ? `#${folderHashToken(id)}` : "";
    replaceLocationHash(buildFolderLinkHash(link.id, previous, link.origin));
  } else if (id && id !== currentFolderHashId()) {
    location.hash = folderHashToken(id);
    void openFolderHashFromRoot();
    return;
  } else clearFolderHash();
  updateFolderHashButtons();
}
