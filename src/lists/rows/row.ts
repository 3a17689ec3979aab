/** The row of a single item: its elements, and how they follow changes of the item */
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
  /** Use a plain element instead of a link, because a finger would drag the link's address. */
  plain?: boolean;
  /** If this is false, the icon is added later by `updateListIcon`. */
  hasIcon?: boolean;
}

/** How long a changed row is highlighted, in milliseconds; a notice is shown for as long */
const HIGHLIGHT_TIME = 4000;
const changeMarks = new WeakMap<Element, ReturnType<typeof setTimeout>>();

const MAX_TITLE_LENGTH = 1000;

/**
 * Has no effect: the panel handles clicks. But in Chromium, screen readers can press a plain element only if it has a
 * listener of its own.
 */
const allowPress = () => {};

/** Items that are being deleted. Their rows show this immediately, and disappear when the server has answered. */
export const leavingItems = new Set<number>();

/** Creates the row of an item. Its panel handles the clicks. */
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
  } else row.onclick = allowPress;
  // On a Mac, the Tab key of Safari only reaches links that have this.
  row.tabIndex = 0;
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

/**
 * The title of an item in the lists, shortened, because thousands of accents on one letter would block the page for
 * seconds.
 */
export function titleOf({ is_url, nickname, value }: StackRecord): string {
  if (nickname) return nickname.slice(0, MAX_TITLE_LENGTH);
  return is_url === TEXT_DOCUMENT ? lang("[[Untitled document =lstunt]]") : value.slice(0, MAX_TITLE_LENGTH);
}

/** Updates an item's title in its rows, and the name of its panel. */
export function updateListTitle(record: StackRecord, rows = rowsOfItem(record.stack_id)): void {
  for (const row of rows) {
    const title = row.querySelector(".menuItemTitle");
    if (title) title.textContent = titleOf(record);
  }
  const panel = panelStrip().panels.find((each) => panelId(each) === record.stack_id);
  if (panel && !isFolderPanel(panel)) panel.ariaLabel = titleOf(record);
  else if (panel && record.is_url === FOLDER) showPanelTitle(panel, titleOf(record));
}

/** Sets the name of a folder's panel, both the visible one and the one for screen readers. */
export function showPanelTitle(panel: HTMLElement, title: string): void {
  panel.ariaLabel = title;
  panel.querySelector(".stackBarInner")!.textContent = title;
}

/** Shows an item's icon in its rows, once it has loaded. */
export function updateListIcon(record: StackRecord, rows: readonly Element[] = rowsOfItem(record.stack_id)): void {
  for (const row of rows) {
    const icon = row.querySelector<HTMLElement>(":scope > :is(.icon, .webfeed_icon)");
    if (icon) showIcon(icon, record);
  }
}

/** Updates an item's rows after the item has changed. */
export function updateLists(record: StackRecord): void {
  const rows = rowsOfItem(record.stack_id);
  for (const row of rows) if (row instanceof HTMLAnchorElement) row.href = hrefOf(record);
  updateListIcon(record, rows);
  updateListTitle(record, rows);
}

/** Highlights an item's rows for a moment because another window has changed the item. */
export function markChanged({ stack_id }: StackRecord): void {
  for (const row of rowsOfItem(stack_id)) {
    clearTimeout(changeMarks.get(row));
    row.classList.add("changed");
    changeMarks.set(
      row,
      setTimeout(() => row.classList.remove("changed"), HIGHLIGHT_TIME),
    );
  }
}

function classesOf(record: StackRecord): string {
  const { decrypted, ete_index, is_url, stack_id, webfeed_source } = record;
  const isLink = is_url === LINK;
  const states = {
    // Stored addresses must not navigate between our own screens.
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

/** Whether an item is a link to a public collection that hasn't been opened as a folder yet */
export function isFeedLink({ is_url, webfeed_source }: StackRecord): boolean {
  return is_url === LINK && Boolean(webfeed_source);
}

function hrefOf({ is_url, value }: StackRecord): string {
  return is_url === LINK ? safeBookmarkHref(value) : "#";
}

function iconClass(record: StackRecord): string {
  return hasOwnIcon(record) ? "icon hasIcon" : "icon";
}

/** Whether an item has an icon that replaces the default one in the styles */
function hasOwnIcon({ icon, is_url, value }: StackRecord): boolean {
  // Search the text first: that is fast, and few addresses contain it.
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

/**
 * Shows the picture of the collection's publisher. Once the collection is open, a click on it opens its page
 * (`row-events.ts`).
 */
function showPublisher(badge: HTMLElement, { objWebFeed, webfeed_source }: StackRecord): void {
  const picture = objWebFeed?.thumbnail ?? "";
  badge.classList.toggle("unset-user-icon", picture.length <= 1);
  badge.classList.add("basic-tooltip");
  badge.dataset["title"] = `/w/${objWebFeed?.path ?? webfeed_source}`;
  if (picture.length > 1) void processIcon(picture, badge);
}
