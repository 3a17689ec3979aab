/**
 * The actions in a panel's bar: delete, sort, copy link and pin. The panels of links and documents have them as well.
 */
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

/** Adds the actions to their element in the bar. The root folder has no record, so pass `{ stack_id: 0 }` for it. */
export function addStackBarActions(
  bar: HTMLElement,
  record: Pick<StackRecord, "stack_id"> & Partial<StackRecord>,
  { canDelete = false, onDelete, sort = false }: BarOptions = {},
): void {
  const { stack_id, webfeed_source } = record;
  /** The item is part of somebody else's collection, which was opened from a link. */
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
