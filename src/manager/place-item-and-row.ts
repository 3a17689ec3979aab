/**
 * `alterStackOrder` for pages with lists: all moves of an item go through this operation. It changes the tree and the
 * open lists synchronously, so that two moves never overlap.
 */
import { FOLDER, moveItem } from "../../shared/bookmarks/index.ts";
import { q } from "../core/q/index.ts";
import {
  alignLists,
  buildRowsSoon,
  closeAfter,
  closeMissingItem,
  deepRemoveStack,
  isMovePending,
  makeItem,
  panelAfter,
  panelId,
  panelOfFolder,
  placeRow,
  removeRow,
  rowIn,
  setRowOpen,
} from "../lists/index.ts";
import { type AlterStackOrder, account } from "../server/state/index.ts";

/** How long the cause of the change may take to move the focus itself, in milliseconds */
const FOCUS_DELAY = 60;

export const placeItemAndRow: AlterStackOrder = async (oldPlace, record, target, { no_animation = false } = {}) => {
  const id = Number(oldPlace.stack_id ?? record?.stack_id);
  const fromId = Number(oldPlace.parent_id ?? record?.parent_id);
  const from = panelOfFolder(fromId);
  const to = record && panelOfFolder(record.parent_id);
  if (record && isMovePending(id)) {
    // The row is already where the user has dropped it, or where the next move puts it.
    const place = moveItem(account.stack, oldPlace, record, target);
    alignLists([fromId, record.parent_id]);
    return place;
  }
  const row = from && rowIn(from, id);
  const next = row && heirOf(row);
  const open = from && panelAfter(from);
  // The details of a link or document stay open when it is moved.
  const leaves = !record || (record.is_url === FOLDER && record.parent_id !== fromId);
  const closes = open && panelId(open) === id && leaves;
  const focused = document.activeElement;
  const hadFocus = row?.contains(focused) || (closes && isInPanelFrom(open, focused));

  // This comes first because it throws if the move is invalid.
  const place = record ? moveItem(account.stack, oldPlace, record, target) : undefined;
  if (!record) deepRemoveStack(fromId, id);
  if (closes) closeAfter(from!);
  if (!record) closeMissingItem();
  if (row && !record && !no_animation) q(row).addClass("deleting").collapseRemove();
  else if (row && !to?.contains(row)) removeRow(row);

  if (record && to) {
    const placed = row ?? makeItem(record);
    placeRow(placed, to, record);
    const beside = panelAfter(to);
    setRowOpen(placed, beside !== undefined && panelId(beside) === id);
  }
  // Other rows have become visible instead.
  if (from && from !== to) buildRowsSoon(from);
  // The row may have moved to a part of the list that isn't built yet.
  const heir = record && from === to && row?.isConnected ? row : next;
  if (hadFocus) q.delay(FOCUS_DELAY, "alterStackOrder", () => focusUnlessTaken(heir));
  return place;
};

/** The element that takes over the focus of a row */
function heirOf(row: HTMLElement): HTMLElement | null {
  const next = row.nextElementSibling;
  // If the item is being renamed, the rest of the name must not be typed into the field for new items.
  const isTyping = row.classList.contains("editMode") && next?.matches("input");
  return (isTyping ? row.previousElementSibling : next) as HTMLElement | null;
}

/** Whether an element is in a panel or in one to the right of it */
function isInPanelFrom(panel: HTMLElement, element: Element | null): boolean {
  const other = element?.closest<HTMLElement>("#menuStack > .menuList");
  for (let each: HTMLElement | undefined = panel; each; each = panelAfter(each)) if (each === other) return true;
  return false;
}

function focusUnlessTaken(element: HTMLElement | null | undefined): void {
  const { activeElement, body } = document;
  // A row that is being removed loses the focus with the next frame, which may be late.
  if (activeElement === body || activeElement?.closest(".deleting")) element?.focus({ preventScroll: true });
}
