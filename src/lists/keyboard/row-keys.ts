/**
 * Keys pressed on the focused row. Each handler decides and calls `preventDefault` synchronously, before it waits for
 * anything.
 */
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

/** Rows with a request under way. */
const BUSY = ".deleting, [aria-busy='true']";

/** Handles a key that is pressed on a row. Returns whether it did. */
export function handleRowKey(event: KeyboardEvent, row: HTMLElement): boolean {
  const { altKey, ctrlKey, key, metaKey, repeat, shiftKey } = event;
  const record = recordOfRow(row);
  const panel = row.closest<HTMLElement>(".menuList");
  if (!record || !panel) return false;
  const isCommand = altKey || ctrlKey || metaKey;
  const answer = (action: () => unknown) => {
    event.preventDefault();
    // Holding a key down counts as one press.
    if (!repeat && !row.matches(BUSY)) void action();
    return true;
  };

  if (key === "Enter") {
    // The browser opens the link in a background tab.
    if ((ctrlKey || metaKey) && record.is_url === LINK) return false;
    return answer(() => (shiftKey || altKey ? itemClick(pressOn(row, event)) : pressEnter(row, record, event)));
  }
  if (key === "Delete" || (isCommand && (key === "Backspace" || key === "Escape"))) {
    return answer(() => askToDelete(row, record));
  }
  if (isCommand) return false;
  if (/^\d$/.test(key)) {
    // 0 stands for the tenth row.
    const chosen = rowsIn(panel)[(Number(key) || 10) - 1];
    return answer(() => chosen && pressNumber(chosen, row, event));
  }
  // Rows without an address are buttons, which the space bar presses.
  if (key === " " && record.is_url !== LINK) return answer(() => itemClick(pressOn(row, event)));
  if (key === "ArrowRight") return answer(() => goIn(row, record, event));
  if (key === "ArrowDown" || key === "ArrowUp") {
    event.preventDefault();
    void moveFocus(row, panel, key === "ArrowDown");
    return true;
  }
  return false;
}

/** Treats the key press as a click on a row. */
function pressOn(row: HTMLElement, event: KeyboardEvent): Activation {
  const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
  // Keyboards have two Enter keys, with different codes.
  const code = key === "Enter" ? key : event.code;
  return { currentTarget: row, code, altKey, ctrlKey, metaKey, shiftKey, preventDefault() {} };
}

/** Enter opens a row. If it is open already, Enter renames a folder and opens a link's address. */
function pressEnter(row: HTMLElement, record: StackRecord, event: KeyboardEvent): unknown {
  if (!row.classList.contains("selected")) return itemClick(pressOn(row, event));
  if (record.is_url === LINK) return openRecordUrl(record);
  if (record.is_url === FOLDER && mayRename(record)) {
    focusRow(row);
    return enterRowEditMode(record, row);
  }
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

/**
 * Opens a folder and moves the focus into it. For a link, the first press shows the details, and the next one moves the
 * focus there.
 */
async function goIn(row: HTMLElement, record: StackRecord, event: KeyboardEvent): Promise<void> {
  if (row.classList.contains("selected")) {
    enterPanelOf(row);
    return;
  }
  const isFolder = record.is_url === FOLDER || isFeedLink(record);
  if (!isFolder && !hasPanelFor(record)) return;
  const panel = row.closest<HTMLElement>(".menuList")!;
  const opening = itemClick({ ...pressOn(row, event), forceDetails: true });
  // The rows of other folders are there immediately, so that the next key press finds them.
  if (isFeedLink(record)) await opening;
  const opened = panelAfter(panel);
  if (isFolder && opened && panelId(opened) === record.stack_id) focusFirstItem(opened);
}

/** Moves the focus into the panel that a row has opened. */
function enterPanelOf(row: HTMLElement): void {
  const opened = panelAfter(row.closest<HTMLElement>(".menuList")!);
  if (!opened) return;
  if (isFolderPanel(opened)) focusFirstItem(opened);
  else focusContent(opened);
  revealPanel(opened);
}

/**
 * Moves the focus to the next row; from the last one down to the field for new items, from the first one up to the
 * search field.
 */
async function moveFocus(row: HTMLElement, panel: HTMLElement, isDown: boolean): Promise<void> {
  let next = nextTarget(row, isDown);
  if (next?.inert) {
    // The list hasn't been built this far yet.
    await loadStack(panelId(panel), panel, rowsIn(panel).length + 1);
    if (document.activeElement !== row) return;
    next = nextTarget(row, isDown);
  }
  if (next) focusRow(next);
  else if (!isDown) document.querySelector<HTMLElement>("#searchAll")?.focus();
}

/** Focuses a row and scrolls it into view, with part of its neighbors. */
export function focusRow(row: HTMLElement): void {
  row.focus({ preventScroll: true });
  scrollRowIntoView(row);
  revealPanelOf(row);
}

/** The row above or below an element of its list, or the field for new items. */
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
