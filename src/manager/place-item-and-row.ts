/**
 * `alterStackOrder` of pages with lists: the one operation by which an item changes its place, whoever moves it. It changes
 * the tree and the open lists without a wait in between, so that two moves never meet halfway.
 */

import { FOLDER, moveItem } from "../../shared/bookmarks/index.ts";
import { q } from "../core/q/index.ts";
import {
  alignLists,
  closeAfter,
  closeLostItem,
  deepRemoveStack,
  isOnItsWay,
  loadSoon,
  makeItem,
  panelAfter,
  panelId,
  panelOfFolder,
  placeRow,
  rowIn,
  setRowOpen,
  takeRow,
} from "../lists/index.ts";
import { type AlterStackOrder, AppState, type BookmarksState } from "../server/state/index.ts";

/** In milliseconds: until then, whatever has caused the change may still move the focus itself. */
const FOCUS_DELAY = 60;

const state = AppState.bookmarks as BookmarksState;

export const placeItemAndRow: AlterStackOrder = async (oldPlace, record, target, { no_animation = false } = {}) => {
  const id = Number(oldPlace.stack_id ?? record?.stack_id);
  const fromId = Number(oldPlace.parent_id ?? record?.parent_id);
  const from = panelOfFolder(fromId);
  const to = record && panelOfFolder(record.parent_id);
  if (record && isOnItsWay(id)) {
    // Its row lies there already, where somebody has dropped it, or where the next move takes it.
    const place = moveItem(state.stack, oldPlace, record, target);
    alignLists([fromId, record.parent_id]);
    return place;
  }
  const row = from && rowIn(from, id);
  const next = row?.nextElementSibling as HTMLElement | null | undefined;
  const open = from && panelAfter(from);
  // What shows a link or a document goes on when that moves.
  const leaves = !record || (record.is_url === FOLDER && record.parent_id !== fromId);
  const closes = open && panelId(open) === id && leaves;
  const focused = document.activeElement;
  const hadFocus = row?.contains(focused) || (closes && isInPanelFrom(open, focused));

  // First, because it refuses what can't be.
  const place = record ? moveItem(state.stack, oldPlace, record, target) : undefined;
  if (!record) deepRemoveStack(fromId, id);
  if (closes) closeAfter(from!);
  if (!record) closeLostItem();
  if (row && !record && !no_animation) q(row).addClass("deleting").collapseRemove();
  else if (row && !to?.contains(row)) takeRow(row);

  if (record && to) {
    const placed = row ?? makeItem(record);
    placeRow(placed, to, record);
    const beside = panelAfter(to);
    setRowOpen(placed, beside !== undefined && panelId(beside) === id);
  }
  // Others have come into view in its place.
  if (from && from !== to) loadSoon(from);
  // It may have gone where the list isn't built yet.
  const heir = record && from === to && row?.isConnected ? row : next;
  if (hadFocus) q.delay(FOCUS_DELAY, "alterStackOrder", () => focusUnlessTaken(heir));
  return place;
};

/** Whether an element lies in a panel or in one to its right. */
function isInPanelFrom(panel: HTMLElement, element: Element | null): boolean {
  const other = element?.closest<HTMLElement>("#menuStack > .menuList");
  for (let each: HTMLElement | undefined = panel; each; each = panelAfter(each)) if (each === other) return true;
  return false;
}

function focusUnlessTaken(element: HTMLElement | null | undefined): void {
  const { activeElement, body } = document;
  // A row that goes loses it with the next frame, which may be late.
  if (activeElement === body || activeElement?.closest(".deleting")) element?.focus({ preventScroll: true });
}
