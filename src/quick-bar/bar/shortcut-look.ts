/** What a shortcut looks like: a site's picture, or a folder with its first two letters. The bar and its popup show it. */
import { codePointSlice, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { isScriptUrl, safeBookmarkHref } from "../../bookmarks/index.ts";
import { resolveAvatarUrl } from "../../core/images/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { applyIconWithFallback } from "../../folders/preview/index.ts";
import { titleOf } from "../../lists/index.ts";
import { account, resolveAppLink } from "../../server/state/index.ts";
import type { QuickBarItem } from "./bar-items.ts";

const LETTERS = "quick-bar-letters";

/** The folder that a shortcut leads to. Its record is null when it is gone. */
export function folderOf({ is_url, value }: StackRecord): { id: number; record: StackRecord | null } | null {
  const link = is_url === LINK ? resolveAppLink(value) : null;
  return link && !link.item ? { id: link.folderId, record: link.folder } : null;
}

/** The letters by which people know a folder without a picture. */
export function lettersOf(title: string): string {
  return codePointSlice(title.trim(), 2);
}

/** The picture of the public collection that a shortcut leads to, or "". */
export function shortcutFeedImage(record: StackRecord, folder: StackRecord | null | undefined): string {
  if (folder && record.icon) return "";
  const source = folder ?? record;
  const collection = account.web_feeds?.[source.stack_id] as { icon?: unknown } | undefined;
  const picture = source.webfeed_source
    ? source.objWebFeed?.thumbnail
    : collection && (collection.icon || account.icon);
  // "/" stands for none. Our own server has it.
  return picture === "/" ? "" : resolveAvatarUrl(picture, "");
}

/** Brings a shortcut's element in line with its record. */
export function dressShortcut(element: HTMLElement, item: QuickBarItem & { stack: StackRecord }): void {
  const { stack: record } = item;
  const title = titleOf(record);
  const folder = folderOf(record);
  const feedImage = shortcutFeedImage(record, folder?.record);
  item.is_url = folder ? 0 : 1;
  item.stack_id = record.stack_id;
  if (!item.pending) item.id = record.stack_id;

  element.id = `item_${item.id}`;
  element.classList.toggle("url", !folder);
  element.classList.toggle("pending", item.pending);
  element.ariaLabel = title;
  const attributes = { stack_id: record.stack_id, parent_id: record.parent_id, nickname: title };
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  // Code runs only through its question.
  element.setAttribute("href", isScriptUrl(record.value) ? "#" : safeBookmarkHref(record.value));
  if (folder) element.dataset["folderId"] = String(folder.id);
  else delete element.dataset["folderId"];

  const icon = feedImage || record.icon;
  if (folder && !icon) {
    item.iconKey = "";
    element.style.backgroundImage = "";
    showLetters(element, lettersOf(title));
    return;
  }
  showLetters(element, "");
  const linked = resolveAppLink(record.value)?.item;
  const iconKey = JSON.stringify([icon, record.ete_index, linked?.icon, Boolean(linked), Boolean(feedImage)]);
  if (item.iconKey === iconKey) return;
  item.iconKey = iconKey;
  void applyIconWithFallback(account, icon, element, feedImage ? undefined : record);
}

/** Shows the place of what is held over the bar, as the shortcut that it will be. */
export function dressPlaceholder(element: HTMLElement, { folderId, icon, is_url, nickname }: QuickBarItem): void {
  element.classList.toggle("url", is_url === 1);
  element.style.backgroundImage = icon;
  if (folderId) element.dataset["folderId"] = String(folderId);
  showLetters(element, is_url || icon ? "" : lettersOf(nickname));
}

function showLetters(element: HTMLElement, letters: string): void {
  const shown = element.querySelector(`.${LETTERS}`);
  if (!letters) shown?.remove();
  else if (shown) shown.textContent = letters;
  else {
    const made = makeElement("span", LETTERS, letters);
    made.ariaHidden = "true";
    made.translate = false;
    element.append(made);
  }
}
