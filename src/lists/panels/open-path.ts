/**
 * Which folders and items are open in the lists. Only this module writes `currentList`, `intParent` and
 * `boolBookmarkOpen`; all others may read them.
 */
import { FOLDER, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import { panelId, panelStrip } from "./panels.ts";

/** Starts with the first folder of an account or collection. Its panel is added next. */
export function startPath(folderId = 0): void {
  account.intParent = folderId;
  account.currentList = undefined;
  account.boolBookmarkOpen = false;
}

/** Called when an item is opened, before its panel is added. */
export function setOpenItem({ is_url, stack_id }: Pick<StackRecord, "is_url" | "stack_id">): void {
  account.intParent = stack_id;
  setItemOpen(is_url !== FOLDER);
}

/** Called when a panel shows its folder or item. It is now the last one that was opened. */
export function setCurrentPanel(panel: HTMLElement): void {
  account.currentList = panel;
  syncPublicRootClosedState();
}

/** Called when everything to the right of a folder's panel has been closed. */
export function endPathAt(panel: HTMLElement): void {
  account.currentList = panel;
  account.intParent = panelId(panel);
  account.boolBookmarkOpen = false;
  syncPublicRootClosedState();
}

/** Sets whether the last panel shows a link or a document. */
export function setItemOpen(isOpen: boolean): void {
  account.boolBookmarkOpen = isOpen;
  document.body.classList.toggle("public-bookmark-open", isOpen && isPublicPage());
  syncPublicRootClosedState();
}

/** Updates the class for public collections that only show their first panel. */
export function syncPublicRootClosedState(): void {
  const isClosed =
    isPublicPage() && !account.boolBookmarkOpen && !account.boolSearchOpen && panelStrip().panels.length === 1;
  document.body.classList.toggle("public-root-closed", isClosed);
}
