/** The row of one item: its markup, and how it follows changes of its item. */

import "./rows.css";
import { FOLDER, isPublicItem, LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { safeBookmarkHref } from "../../bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, isAppFolderLink, isPublicPage } from "../../server/state/index.ts";
import { publicOpenBehavior } from "../opening/open-behavior.ts";
import { isFolderPanel, panelId, panelStrip, rowsOfItem } from "../panels/panels.ts";
import { objMultiSelect } from "../selection/selection.ts";
import { clearIcon, processIcon } from "./item-icon.ts";
import { isShared, makeSharedMark } from "./shared-mark.ts";

export interface RowOptions {
  /** A plain block in place of an anchor, whose address a finger would drag away. */
  plain?: boolean;
  /** False leaves the icon to a later `updateListIcon`. */
  hasIcon?: boolean;
}

/** People find the row that has changed while a notice says that there is one. In ms */
const MARKED_FOR = 4000;
const changeMarks = new WeakMap<Element, ReturnType<typeof setTimeout>>();

const LONGEST_TITLE = 1000;

/** Items that are being deleted. Their rows say so at once, and go when the server has answered. */
export const leavingItems = new Set<number>();

/** Builds the row of an item. Its panel hears the clicks. */
export function makeItem(
  record: StackRecord,
  { hasIcon = true, plain = AppState.touch }: RowOptions = {},
): HTMLElement {
  const { is_url, parent_id, stack_id, webfeed_source } = record;
  const row = document.createElement(plain ? "div" : "a");
  row.className = classesOf(record);
  row.setAttribute("stack_id", String(stack_id));
  row.setAttribute("parent_id", String(parent_id));
  if (row instanceof HTMLAnchorElement) {
    row.href = hrefOf(record);
    row.rel = "nofollow noreferrer noopener";
    if (is_url === LINK && (!isPublicPage() || publicOpenBehavior() === "new-tab")) row.target = "_blank";
  } else row.tabIndex = 0;
  if (is_url !== LINK) row.role = "button";
  else if (plain) row.role = "link";
  if (is_url === FOLDER) row.ariaExpanded = "false";

  if (is_url !== FOLDER || webfeed_source) {
    const icon = document.createElement("span");
    icon.className = webfeed_source ? "webfeed_icon unset-user-icon" : iconClass(record);
    row.append(icon);
    if (hasIcon) showIcon(icon, record);
  }
  const title = document.createElement("span");
  title.className = "menuItemTitle";
  title.translate = false;
  title.textContent = titleOf(record);
  row.append(title);
  if (isShared(record)) row.append(makeSharedMark());
  return row;
}

/** What an item is called in the lists, as far as anybody sees it: thousands of marks above a letter would keep them busy for seconds. */
export function titleOf({ is_url, nickname, value }: StackRecord): string {
  if (nickname) return nickname.slice(0, LONGEST_TITLE);
  return is_url === TEXT_DOCUMENT ? lang("[[Untitled document =lstunt]]") : value.slice(0, LONGEST_TITLE);
}

/** Writes an item's title into its rows, and names its panel. */
export function updateListTitle(record: StackRecord, rows = rowsOfItem(record.stack_id)): void {
  for (const row of rows) {
    const title = row.querySelector(".menuItemTitle");
    if (title) title.textContent = titleOf(record);
  }
  const panel = panelStrip().panels.find((each) => panelId(each) === record.stack_id);
  if (panel && !isFolderPanel(panel)) panel.ariaLabel = titleOf(record);
  else if (panel && record.is_url === FOLDER) showPanelTitle(panel, titleOf(record));
}

/** Names a folder's panel, for the eye and for screen readers. */
export function showPanelTitle(panel: HTMLElement, title: string): void {
  panel.ariaLabel = title;
  panel.querySelector(".stackBarInner")!.textContent = title;
}

/** Shows an item's icon in its rows. It may arrive later. */
export function updateListIcon(record: StackRecord, rows: readonly Element[] = rowsOfItem(record.stack_id)): void {
  for (const row of rows) {
    const icon = row.querySelector<HTMLElement>(":scope > :is(.icon, .webfeed_icon)");
    if (icon) showIcon(icon, record);
  }
}

/** Brings an item's rows in line with the item. */
export function updateLists(record: StackRecord): void {
  const rows = rowsOfItem(record.stack_id);
  for (const row of rows) if (row instanceof HTMLAnchorElement) row.href = hrefOf(record);
  updateListIcon(record, rows);
  updateListTitle(record, rows);
}

/** Marks an item's rows for a moment: another window has changed it. */
export function markChanged({ stack_id }: StackRecord): void {
  for (const row of rowsOfItem(stack_id)) {
    clearTimeout(changeMarks.get(row));
    row.classList.add("changed");
    changeMarks.set(
      row,
      setTimeout(() => row.classList.remove("changed"), MARKED_FOR),
    );
  }
}

function classesOf(record: StackRecord): string {
  const { decrypted, ete_index, is_url, stack_id, webfeed_source } = record;
  const isLink = is_url === LINK;
  const states = {
    // What somebody has stored is no way between our own screens.
    norouter: isLink,
    url: isLink && !isFeedLink(record),
    "feed-item": isFeedLink(record),
    "open-feed": is_url === FOLDER && webfeed_source,
    "meta-item": is_url === TEXT_DOCUMENT,
    webfeed: isPublicItem(record),
    shared: isShared(record),
    sealed: ete_index && !decrypted,
    multiSelect: objMultiSelect.has(stack_id),
    deleting: leavingItems.has(stack_id),
  };
  let classes = `menuItem captureFocus stack_id_${stack_id}`;
  for (const [name, isOn] of Object.entries(states)) if (isOn) classes += ` ${name}`;
  return classes;
}

/** Whether an item leads to a public collection, and hasn't become its folder yet. */
export function isFeedLink({ is_url, webfeed_source }: StackRecord): boolean {
  return is_url === LINK && Boolean(webfeed_source);
}

function hrefOf({ is_url, value }: StackRecord): string {
  return is_url === LINK ? safeBookmarkHref(value) : "#";
}

function iconClass(record: StackRecord): string {
  return hasOwnIcon(record) ? "icon hasIcon" : "icon";
}

/** Whether the styles' drawing for a missing icon gives way to another one. */
function hasOwnIcon({ icon, is_url, value }: StackRecord): boolean {
  // Few addresses hold it, and there are many.
  return Boolean(icon) || (is_url === LINK && value.includes("#~/") && isAppFolderLink(value));
}

function showIcon(element: HTMLElement, record: StackRecord): void {
  if (record.webfeed_source) {
    showPublisher(element, record);
    return;
  }
  element.className = iconClass(record);
  if (!hasOwnIcon(record)) {
    clearIcon(element);
    return;
  }
  processIcon(record.icon, element, record).catch((error: unknown) => {
    console.warn("An icon can't be shown.", error);
    element.classList.remove("hasIcon");
  });
}

/** The picture of whoever publishes a collection. Once that is open, a click on it leads to its page (`row-events.ts`). */
function showPublisher(badge: HTMLElement, { objWebFeed, webfeed_source }: StackRecord): void {
  const picture = objWebFeed?.thumbnail ?? "";
  badge.classList.toggle("unset-user-icon", picture.length <= 1);
  badge.classList.add("basic-tooltip");
  badge.dataset["title"] = `/w/${objWebFeed?.path ?? webfeed_source}`;
  if (picture.length > 1) void processIcon(picture, badge);
}
