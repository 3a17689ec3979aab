/**
 * `alterStackOrder` of pages with lists: the one operation by which an item changes its place, whoever moves it. It changes
 * the tree and the open lists without a wait in between, so that two moves never meet halfway.
 */

import { moveItem } from "../../shared/bookmarks/index.ts";
import { q } from "../core/q/index.ts";
import {
  closeAfter,
  deepRemoveStack,
  loadStack,
  makeItem,
  panelAfter,
  panelId,
  panelOfFolder,
  placeRow,
  rowIn,
  takeDroppedRow,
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
  // It may lie in its new place already, where somebody has dropped it.
  const row = takeDroppedRow(id) ?? (from && rowIn(from, id));
  const next = row?.nextElementSibling as HTMLElement | null | undefined;
  const hadFocus = row?.contains(document.activeElement);

  // First, because it refuses what can't be.
  const place = record ? moveItem(state.stack, oldPlace, record, target) : undefined;
  if (!record) deepRemoveStack(fromId, id);
  const open = from && panelAfter(from);
  if (open && panelId(open) === id && record?.parent_id !== fromId) closeAfter(from);
  if (row && !record && !no_animation) q(row).addClass("deleting").collapseRemove();
  else if (row && !to?.contains(row)) takeRow(row);

  if (record && to) placeRow(row ?? makeItem(record), to, record);
  // Others have come into view in its place.
  if (from && from !== to) void loadStack(fromId, from);
  if (hadFocus) q.delay(FOCUS_DELAY, "alterStackOrder", () => focusUnlessTaken(next));
  return place;
};

function focusUnlessTaken(element: HTMLElement | null | undefined): void {
  if (document.activeElement === document.body) element?.focus({ preventScroll: true });
}
