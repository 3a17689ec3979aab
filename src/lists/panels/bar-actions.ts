/** The actions of a panel's bar: delete, sort, the link to the item, the pin. Details and documents have the same in theirs. */

import "./bar.css";
import { isPublicItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, canEditItems, isPublicPage } from "../../server/state/index.ts";
import { openSortMenu } from "../menus/open-sort-menu.ts";
import { addFolderLinkButton } from "../opening/folder-link-button.ts";
import { addPinButton } from "../opening/pinned-item.ts";
import { makeBarButton } from "./bar-button.ts";

export interface BarOptions {
  sort?: boolean;
  canDelete?: boolean;
  onDelete?(): void;
}

/** Fills the element for a bar's actions. The root folder has no record: it is `{ stack_id: 0 }`. */
export function addStackBarActions(
  bar: HTMLElement,
  record: Pick<StackRecord, "stack_id"> & Partial<StackRecord>,
  { canDelete = false, onDelete, sort = false }: BarOptions = {},
): void {
  const { stack_id, webfeed_source } = record;
  /** It lies in somebody else's collection, which was opened from a link. */
  const isForeign = !isPublicPage() && isPublicItem(record);
  bar.classList.add("stackBarActions");
  bar.setAttribute("stack_id", String(stack_id));
  const { hash } = account;
  const isCurrent = () => bar.isConnected && account.hash === hash && !account.unloading;

  if (canDelete) {
    const button = makeBarButton("trash", lang("[[Delete =lstdel]]"));
    button.classList.add("stackTrash");
    button.dataset["requiresEdit"] = "";
    button.addEventListener("click", (event) => {
      event.stopPropagation();
      if (isCurrent() && canEditItems()) onDelete?.();
    });
    bar.append(button);
  }
  if (sort && canEditItems() && !isForeign && !webfeed_source) {
    const button = makeBarButton("sort", lang("[[Sort =1y1omc]]"));
    button.addEventListener("click", (event) => {
      event.stopPropagation();
      if (isCurrent()) void openSortMenu(button);
    });
    bar.append(button);
  }
  addFolderLinkButton(bar, isCurrent);
  if (stack_id > 0 && !isForeign) addPinButton(bar, isCurrent);
}
