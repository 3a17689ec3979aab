/** The look of a shortcut on the bar and in its popup: a site's icon, or a folder with its first two letters */
import { codePointSlice, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { isScriptUrl, safeBookmarkHref } from "../../bookmarks/index.ts";
import { resolveAvatarUrl } from "../../core/images/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { applyIconWithFallback } from "../../folders/preview/index.ts";
import { titleOf } from "../../lists/index.ts";
import { account, resolveAppLink } from "../../server/state/index.ts";
import type { QuickBarItem } from "./bar-items.ts";

const LETTERS = "quick-bar-letters";

/** The folder that a shortcut links to. Its record is null if it no longer exists. */
export function folderOf({ is_url, value }: StackRecord): { id: number; record: StackRecord | null } | null {
  const link = is_url === LINK ? resolveAppLink(value) : null;
  return link && !link.item ? { id: link.folderId, record: link.folder } : null;
}

/** The letters shown for a folder without a picture */
export function lettersOf(title: string): string {
  return codePointSlice(title.trim(), 2);
}

/** The picture of the public collection that a shortcut links to, or "" */
export function shortcutFeedImage(record: StackRecord, folder: StackRecord | null | undefined): string {
  if (folder && record.icon) return "";
  const source = folder ?? record;
  const collection = account.web_feeds?.[source.stack_id] as { icon?: unknown } | undefined;
  const picture = source.webfeed_source
    ? source.objWebFeed?.thumbnail
    : collection && (collection.icon || account.icon);
  // "/" means that there is none. Pictures are on our own server.
  return picture === "/" ? "" : resolveAvatarUrl(picture, "");
}

/** Updates a shortcut's element from its record. */
export function renderShortcut(element: HTMLElement, item: QuickBarItem & { stack: StackRecord }): void {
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
  // Code in an address only runs after a confirmation.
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

/** Shows the placeholder of an item dragged over the bar, looking like the shortcut that it would become. */
export function renderPlaceholder(element: HTMLElement, { folderId, icon, is_url, nickname }: QuickBarItem): void {
  element.classList.toggle("url", is_url === 1);
  element.style.backgroundImage = icon;
  if (folderId) element.dataset["folderId"] = String(folderId);
  showLetters(element, is_url || icon ? "" : lettersOf(nickname));
}

function showLetters(element: HTMLElement, letters: string): void {
  const shown = element.querySelector(`.${LETTERS}`);
  // Safari sends no click if the pressed text is replaced before the release.
  if (shown?.textContent === letters) return;
  if (!letters) shown?.remove();
  else if (shown) shown.textContent = letters;
  else {
    const made = makeElement("span", LETTERS, letters);
    made.ariaHidden = "true";
    made.translate = false;
    element.append(made);
  }
}
