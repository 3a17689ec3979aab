/** What keys do to the row that has the focus. They decide and prevent the browser's own answer first, and wait afterwards. */
import { FOLDER, isPublicItem, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { canEditItems } from "../../server/state/index.ts";
import { type Activation, itemClick, openRecordUrl, recordOfRow } from "../opening/opening.ts";
import { focusFirstItem } from "../panels/folder-panel.ts";
import { focusContent, hasPanelFor } from "../panels/panel-kinds.ts";
import { isFolderPanel, panelAfter, panelId, rowsIn } from "../panels/panels.ts";
import { revealPanel, revealPanelOf } from "../panels/reveal-panel.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { deleteBookmark, deleteStack } from "../rows/deletion.ts";
import { enterRowEditMode, mayRename } from "../rows/edit-mode.ts";
import { loadStack } from "../rows/folder-rows.ts";
import { isFeedLink } from "../rows/row.ts";

/** Rows with something on its way. */
const BUSY = ".deleting, [aria-busy='true']";

/** Takes a key for a row. Answers whether it has. */
export function takeRowKey(event: KeyboardEvent, row: HTMLElement): boolean {
  const { altKey, ctrlKey, key, metaKey, repeat, shiftKey } = event;
  const record = recordOfRow(row);
  const panel = row.closest<HTMLElement>(".menuList");
  if (!record || !panel) return false;
  const isCommand = altKey || ctrlKey || metaKey;
  const answer = (action: () => unknown) => {
    event.preventDefault();
    // Whoever holds a key too long means it once.
    if (!repeat && !row.matches(BUSY)) void action();
    return true;
  };

  if (key === "Enter") {
    // The browser opens the link in the background.
    if ((ctrlKey || metaKey) && record.is_url === LINK) return false;
    return answer(() => (shiftKey || altKey ? itemClick(pressOn(row, event)) : press(row, record, event)));
  }
  if (key === "Delete" || (isCommand && (key === "Backspace" || key === "Escape"))) {
    return answer(() => askToDelete(row, record));
  }
  if (isCommand) return false;
  if (/^\d$/.test(key)) {
    // The tenth has the 0.
    const chosen = rowsIn(panel)[(Number(key) || 10) - 1];
    return answer(() => chosen && pressNumber(chosen, row, event));
  }
  // Anchors that lead nowhere are buttons, and the space bar presses these.
  if (key === " " && record.is_url !== LINK) return answer(() => itemClick(pressOn(row, event)));
  if (key === "ArrowRight") return answer(() => goIn(row, record, event));
  if (key === "ArrowDown" || key === "ArrowUp") {
    event.preventDefault();
    void moveFocus(row, panel, key === "ArrowDown");
    return true;
  }
  return false;
}

/** The key as a click on a row. */
function pressOn(row: HTMLElement, event: KeyboardEvent): Activation {
  const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
  // Keyboards have two keys for it.
  const code = key === "Enter" ? key : event.code;
  return { currentTarget: row, code, altKey, ctrlKey, metaKey, shiftKey, preventDefault() {} };
}

/** Opens what is closed. What is open already: a folder gets another name, a link leads to its address. */
function press(row: HTMLElement, record: StackRecord, event: KeyboardEvent): unknown {
  if (!row.classList.contains("selected")) return itemClick(pressOn(row, event));
  if (record.is_url === LINK) return openRecordUrl(record);
  if (record.is_url === FOLDER && mayRename(record)) return enterRowEditMode(record, row);
  return enterPanelOf(row);
}

async function pressNumber(chosen: HTMLElement, focused: HTMLElement, event: KeyboardEvent): Promise<void> {
  const record = recordOfRow(chosen);
  if (chosen === focused && chosen.matches(".selected.url")) {
    if (record) openRecordUrl(record);
    return;
  }
  await itemClick(pressOn(chosen, event));
  const opened = panelAfter(chosen.closest<HTMLElement>(".menuList")!);
  focusRow(chosen);
  if (opened && isFolderPanel(opened) && panelId(opened) === record?.stack_id) focusFirstItem(opened);
}

/** Opens a folder and goes into it; shows the details of a link, and goes into them with the next press. */
async function goIn(row: HTMLElement, record: StackRecord, event: KeyboardEvent): Promise<void> {
  if (row.classList.contains("selected")) {
    enterPanelOf(row);
    return;
  }
  const isFolder = record.is_url === FOLDER || isFeedLink(record);
  if (!isFolder && !hasPanelFor(record)) return;
  const panel = row.closest<HTMLElement>(".menuList")!;
  const opening = itemClick({ ...pressOn(row, event), forceDetails: true });
  // The rows of a folder are there at once, for whoever has pressed the next key already.
  if (isFeedLink(record)) await opening;
  const opened = panelAfter(panel);
  if (isFolder && opened && panelId(opened) === record.stack_id) focusFirstItem(opened);
}

/** Moves the focus into what is open beside a row. */
function enterPanelOf(row: HTMLElement): void {
  const opened = panelAfter(row.closest<HTMLElement>(".menuList")!);
  if (!opened) return;
  if (isFolderPanel(opened)) focusFirstItem(opened);
  else focusContent(opened);
  revealPanel(opened);
}

/** Goes on to the next row, or behind the last one to the field for new items; above the first stands the search field. */
async function moveFocus(row: HTMLElement, panel: HTMLElement, isDown: boolean): Promise<void> {
  let next = nextTarget(row, isDown);
  if (next?.inert) {
    // The list isn't built any further yet.
    await loadStack(panelId(panel), panel, rowsIn(panel).length + 1);
    if (document.activeElement !== row) return;
    next = nextTarget(row, isDown);
  }
  if (next) focusRow(next);
  else if (!isDown) document.querySelector<HTMLElement>("#searchAll")?.focus();
}

/** Moves the focus to a row, and keeps it in view with its neighbours. */
export function focusRow(row: HTMLElement): void {
  row.focus({ preventScroll: true });
  scrollRowIntoView(row);
  revealPanelOf(row);
}

/** The row above or below another element of its list, or the field for new items. */
export function nextTarget(element: Element, isDown: boolean): HTMLElement | null {
  let next: Element | null = element;
  do next = isDown ? next.nextElementSibling : next.previousElementSibling;
  while (next && !next.matches(".menuItem:not([hidden]), input.new"));
  return next as HTMLElement | null;
}

function askToDelete(row: HTMLElement, record: StackRecord): void {
  if (!canEditItems() || isPublicItem(record) || document.activeElement !== row) return;
  if (record.is_url === FOLDER) deleteStack(record);
  else deleteBookmark(record);
}
