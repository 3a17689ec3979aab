/** The panel of a folder: whose it is, what can be done with it, and its rows. */

import "./panel.css";
import { isPublicItem, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { topmostModal } from "../../core/focus/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, account, canEditItems, isPublicPage } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { refreshFilterRules } from "../look/filter-rules.ts";
import { deleteStack } from "../rows/deletion.ts";
import { showExpectedRows } from "../rows/expected-row.ts";
import { loadStack } from "../rows/folder-rows.ts";
import { updateNewItemInput } from "../rows/new-item-input.ts";
import { showPanelTitle, titleOf } from "../rows/row.ts";
import { addStackBarActions } from "./bar-actions.ts";
import { enterStrip } from "./enter-strip.ts";
import type { OpenContext } from "./open-context.ts";
import { notePanel } from "./open-path.ts";
import { folderPanels, newItemSlot, panelStrip, rowsIn } from "./panels.ts";
import { scrollRowIntoView } from "./reveal-row.ts";

/**
 * Opens the panel of the folder that `intParent` names, at the end of the strip. `isFirstLoad`: it is the first panel of an
 * account or collection that has just loaded. The first rows are there when this returns.
 */
export async function loadMenu(isFirstLoad: boolean, context?: OpenContext): Promise<void> {
  const panel = addMenu(isFirstLoad, context);
  const rows = loadStack(account.intParent, panel);
  refreshFilterRules();
  window.dispatchEvent(new Event("resize"));
  if (isFirstLoad) focusOnceShown(panel);
  await rows;
}

/** Adds an empty panel for the folder that `intParent` names. */
export function addMenu(isFirstLoad = false, context?: OpenContext): HTMLElement {
  const panel = makeFolderPanel(account.intParent, isFirstLoad);
  enterStrip(panel, context);
  updateNewItemInput(panel);
  showExpectedRows(panel);
  panelStrip().classList.add("open");
  notePanel(panel);
  return panel;
}

/** Moves the focus to the first row of a panel, by default that of the last folder, or to its field for new items. */
export function focusFirstItem(panel = folderPanels().at(-1)): void {
  focusItem(panel && firstItem(panel));
}

/** Moves the focus into the last folder: to the row whose link or document is open beside it, or to the first one. */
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
  // The root folder has none.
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
  // Takes the focus from a click beside the rows, so that keys scroll this list.
  list.tabIndex = -1;
  panel.append(actions, bar, list);
  showPanelTitle(panel, record ? titleOf(record) : lang("[[Home =d6a10b]]"));
  return panel;
}

/** Whose lists these are, where nothing more can be done with them. */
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

/** Whether a folder shows what somebody else has published. */
function isForeign(record: StackRecord): boolean {
  return isPublicItem(record) || Boolean(record.webfeed_source);
}

/** Gives the keyboard a place to start from, unless somebody has found one already. */
function focusOnceShown(panel: HTMLElement): void {
  if (AppState.touch || isPublicPage()) return;
  const focus = () => {
    if (!panel.isConnected || document.activeElement !== document.body || topmostModal()) return;
    // Nobody has asked for it: what they look at stays.
    firstItem(folderPanels().at(-1)!)?.focus({ preventScroll: true });
  };
  if (document.hasFocus()) focus();
  else window.addEventListener("focus", focus, { once: true });
}

let boxHeight: ResizeObserver | undefined;

/** Tells the strip's styles how high the head of the first panel is; 0 while it isn't shown. */
export function observeAccountBoxHeight(accountBox: HTMLElement): void {
  boxHeight?.disconnect();
  const strip = panelStrip();
  boxHeight = new ResizeObserver(() => {
    strip.style.setProperty("--account-box-height", `${accountBox.offsetHeight}px`);
  });
  boxHeight.observe(accountBox);
  document.body.addEventListener("unload", () => boxHeight?.disconnect(), { once: true });
}
