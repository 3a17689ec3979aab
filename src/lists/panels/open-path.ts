/**
 * What is open in the lists: the one owner of `currentList`, `intParent` and `boolBookmarkOpen`, which everybody may read.
 */
import { FOLDER, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import { panelId, panelStrip } from "./panels.ts";

/** Begins anew with the folder that an account or a collection shows first. Its panel comes next. */
export function startPath(folderId = 0): void {
  account.intParent = folderId;
  account.currentList = undefined;
  account.boolBookmarkOpen = false;
}

/** Notes the item that somebody opens. Its panel comes next, and then counts as the one that was opened last. */
export function noteOpening({ is_url, stack_id }: Pick<StackRecord, "is_url" | "stack_id">): void {
  account.intParent = stack_id;
  noteItemOpen(is_url !== FOLDER);
}

/** Notes a panel as the one that was opened last, once it holds its folder or item. */
export function notePanel(panel: HTMLElement): void {
  account.currentList = panel;
  syncPublicRootClosedState();
}

/** Notes that nothing is open beside a folder's panel any more. */
export function endPathAt(panel: HTMLElement): void {
  account.currentList = panel;
  account.intParent = panelId(panel);
  account.boolBookmarkOpen = false;
  syncPublicRootClosedState();
}

/** Notes whether the panel opened last shows a link or a document. */
export function noteItemOpen(isOpen: boolean): void {
  account.boolBookmarkOpen = isOpen;
  document.body.classList.toggle("public-bookmark-open", isOpen && isPublicPage());
  syncPublicRootClosedState();
}

/** Tells the styles whether a public collection shows its first panel alone. */
export function syncPublicRootClosedState(): void {
  const isClosed =
    isPublicPage() && !account.boolBookmarkOpen && !account.boolSearchOpen && panelStrip().panels.length === 1;
  document.body.classList.toggle("public-root-closed", isClosed);
}
