/** The panel of a folder: its header with actions, and its rows */
import "./panel.css";
import { isPublicItem, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { topmostModal } from "../../core/focus/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, account, canEditItems, isPublicPage } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { refreshFilterRules } from "../look/filter-rules.ts";
import { deleteStack } from "../rows/deletion.ts";
import { loadStack } from "../rows/folder-rows.ts";
import { updateNewItemInput } from "../rows/new-item-input.ts";
import { showPlaceholderRows } from "../rows/placeholder-row.ts";
import { showPanelTitle, titleOf } from "../rows/row.ts";
import { addToStrip } from "./add-to-strip.ts";
import { addStackBarActions } from "./bar-actions.ts";
import type { OpenContext } from "./open-context.ts";
import { setCurrentPanel } from "./open-path.ts";
import { folderPanels, newItemSlot, panelStrip, rowsIn } from "./panels.ts";
import { scrollRowIntoView } from "./reveal-row.ts";

/**
 * Opens the panel of the folder in `intParent`, at the end of the strip. `isFirstLoad` marks the first panel of an
 * account or collection that has just loaded. The first rows exist when this returns, unless they are still encrypted.
 */
export async function loadMenu(isFirstLoad: boolean, context?: OpenContext): Promise<void> {
  const panel = addMenu(isFirstLoad, context);
  const rows = loadStack(account.intParent, panel);
  refreshFilterRules();
  window.dispatchEvent(new Event("resize"));
  await rows;
  // Before the rows have been decrypted, this would focus the field for new items.
  if (isFirstLoad) focusOnceShown(panel);
}

/** Adds an empty panel for the folder in `intParent`. */
export function addMenu(isFirstLoad = false, context?: OpenContext): HTMLElement {
  const panel = makeFolderPanel(account.intParent, isFirstLoad);
  addToStrip(panel, context);
  updateNewItemInput(panel);
  showPlaceholderRows(panel);
  panelStrip().classList.add("open");
  setCurrentPanel(panel);
  return panel;
}

/** Focuses the first row of a panel, or its field for new items. Default: the panel of the last folder */
export function focusFirstItem(panel = folderPanels().at(-1)): void {
  focusItem(panel && firstItem(panel));
}

/** Focuses a row in the last folder: the one whose link or document is open, otherwise the first one. */
export function focusOpenItem(): void {
  const panel = folderPanels().at(-1);
  focusItem(panel && (rowsIn(panel).find((row) => row.matches(".selected")) ?? firstItem(panel)));
}

function focusItem(item: HTMLElement | null | undefined): void {
  if (!item || topmostModal()) return;
  item.focus({ preventScroll: true });
  scrollRowIntoView(item);
}

function firstItem(panel: HTMLElement): HTMLElement | null {
  return rowsIn(panel).find((row) => !row.matches(".deleting")) ?? newItemSlot(panel);
}

function makeFolderPanel(folderId: number, isFirstLoad: boolean): HTMLElement {
  // The root folder has no record.
  const record = locateStackItem(account.stack, folderId)?.item;
  const panel = document.createElement("section");
  panel.className = `menuList parent_id_${folderId} fully-loaded`;
  panel.classList.toggle("webfeed-list", record !== undefined && isForeign(record));
  panel.setAttribute("parent_id", String(folderId));

  if (isFirstLoad) {
    const box = listHooks.makeHead?.() ?? plainHead();
    panel.append(box);
    observeAccountBoxHeight(box);
  }
  const actions = document.createElement("div");
  addStackBarActions(actions, record ?? { stack_id: 0 }, {
    sort: true,
    canDelete: record !== undefined && !isPublicItem(record) && canEditItems(),
    onDelete: () => record && deleteStack(record),
  });
  const bar = document.createElement("div");
  bar.className = "stackBar";
  bar.dataset["panelBar"] = "";
  const name = document.createElement("h2");
  name.className = "stackBarInner";
  name.translate = false;
  bar.append(name);
  const list = document.createElement("div");
  list.className = "listPH";
  list.dataset["panelBody"] = "";
  // Makes the list focusable by a click outside its rows, so that keys scroll it.
  list.tabIndex = -1;
  panel.append(actions, bar, list);
  showPanelTitle(panel, record ? titleOf(record) : lang("[[Home =d6a10b]]"));
  return panel;
}

/** Returns a header with only the name of the lists' owner, for pages without a menu. */
function plainHead(): HTMLElement {
  const box = document.createElement("div");
  box.id = "accountBox";
  const name = document.createElement("span");
  name.className = "accountName";
  name.translate = false;
  name.textContent = account.name;
  box.append(name);
  return box;
}

/** Whether a folder contains items that somebody else has published */
function isForeign(record: StackRecord): boolean {
  return isPublicItem(record) || Boolean(record.webfeed_source);
}

/** Focuses the first row, unless something has the focus already. */
function focusOnceShown(panel: HTMLElement): void {
  if (AppState.touch || isPublicPage()) return;
  const focus = () => {
    if (!panel.isConnected || document.activeElement !== document.body || topmostModal()) return;
    // The user hasn't asked for this, so don't scroll.
    firstItem(folderPanels().at(-1)!)?.focus({ preventScroll: true });
  };
  if (document.hasFocus()) focus();
  else window.addEventListener("focus", focus, { once: true });
}

let boxHeight: ResizeObserver | undefined;

/** Provides the height of the first panel's head to the styles of the strip; 0 while it is hidden. */
export function observeAccountBoxHeight(accountBox: HTMLElement): void {
  boxHeight?.disconnect();
  const strip = panelStrip();
  boxHeight = new ResizeObserver(() => {
    strip.style.setProperty("--account-box-height", `${accountBox.offsetHeight}px`);
  });
  boxHeight.observe(accountBox);
  document.body.addEventListener("unload", () => boxHeight?.disconnect(), { once: true });
}
