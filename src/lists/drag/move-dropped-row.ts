/** Lays a dropped row down where it was dropped, and has its item moved there. */
import { childrenInOrder, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { account } from "../../server/state/index.ts";
import { type Destination, moveStackItem, type WantedMove } from "../../server/sync/index.ts";
import { closeAfter } from "../opening/reveal.ts";
import { newItemSlot, panelAfter, panelId, panelOfFolder, rowId } from "../panels/panels.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { filterRows, loadStack, placeRow, takeRow } from "../rows/folder-rows.ts";
import { keepDroppedRow, takeDroppedRow } from "./moved-rows.ts";

/** Where a dropped row goes: behind another row of a list, or into a folder. */
export interface DropTarget {
  folderId: number;
  /** Stands in the list where the row belongs; nothing when it goes into a folder. */
  marker?: HTMLElement;
}

/** The move that a drop means; nothing when the item stands there already. */
export function moveFor(
  row: HTMLElement,
  record: StackRecord,
  { folderId, marker }: DropTarget,
): WantedMove | undefined {
  const { stack_id } = record;
  const move = { stack_id, parent_id: folderId };
  if (!marker) return { ...move, order_id: Number.MAX_SAFE_INTEGER };
  const moved = new Set([stack_id]);
  const leaderId = itemBefore(marker, moved);
  if (panelOfFolder(folderId)?.contains(row) && leaderId === itemBefore(row, moved)) return undefined;
  const leader = leaderId === null ? undefined : locateStackItem(account.stack, leaderId)?.item;
  return { ...move, order_id: (leader?.order_id ?? 0) + 1, follows: placeAmong(marker, leaderId) };
}

/**
 * Finds the place again once the moves before this one have ended: the one with the fewest items on its wrong side. Rows don't
 * tell: one may have gone back because its move was refused, or for a moment, while changes of others come in.
 */
function placeAmong(marker: HTMLElement, leaderId: number | null): (siblings: readonly StackRecord[]) => number | null {
  const isBefore = new Map<number, boolean>();
  let isPassed = false;
  for (const row of marker.parentElement!.children) {
    if (row === marker) isPassed = true;
    else isBefore.set(rowId(row), !isPassed);
  }
  // What was typed over the list may leave it out.
  if (leaderId !== null) isBefore.set(leaderId, true);
  return (siblings) => {
    let wrong = 0;
    let least = 0;
    let leader: number | null = null;
    for (const { stack_id } of siblings) {
      const known = isBefore.get(stack_id);
      if (known === undefined) continue;
      wrong += known ? -1 : 1;
      if (wrong >= least) continue;
      least = wrong;
      leader = stack_id;
    }
    return leader;
  };
}

/** The place that a drop means for several items. Their own rows don't count: by then they are elsewhere. */
export function destinationFor({ folderId, marker }: DropTarget, moved: ReadonlySet<number>): Destination {
  if (!marker) return { parent_id: folderId, order_id: Number.MAX_SAFE_INTEGER };
  const leaderId = itemBefore(marker, moved);
  const leader = leaderId === null ? undefined : locateStackItem(account.stack, leaderId)?.item;
  return { parent_id: folderId, order_id: (leader?.order_id ?? 0) + 1, follows: placeAmong(marker, leaderId) };
}

/** Puts the row there at once, wherever the tree still has its item. */
export function layDown(row: HTMLElement, record: StackRecord, { folderId, marker }: DropTarget): void {
  const source = row.closest<HTMLElement>(".menuList");
  const open = source && panelAfter(source);
  if (source && open && panelId(source) !== folderId && panelId(open) === record.stack_id) closeAfter(source);
  keepDroppedRow(record.stack_id, row);
  const panel = panelOfFolder(folderId);
  const slot = panel?.matches(".fully-loaded") ? newItemSlot(panel) : null;
  const next = marker ?? slot;
  if (source !== panel || !next) takeRow(row);
  next?.before(row);
  if (next) row.setAttribute("parent_id", String(folderId));
  // Others have come into view in its place.
  if (source && source !== panel) void loadStack(panelId(source), source);
}

/**
 * Has the item moved, after the moves before it. Until then the row stays where it lies; when it can't be moved, it goes back.
 * `onPlaced` runs when the item stands in its new place.
 */
export async function moveDroppedRow(row: HTMLElement, move: WantedMove, onPlaced?: () => void): Promise<void> {
  let isPlaced = false;
  const show = () => {
    isPlaced = true;
    // It may not fit what was typed over the list.
    const panel = panelOfFolder(move.parent_id);
    if (panel?.matches(".filtered")) {
      filterRows(panel, "");
      if (row.isConnected) scrollRowIntoView(row);
    }
    onPlaced?.();
  };
  try {
    await moveStackItem(move, { onPlaced: show });
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) {
      takeDroppedRow(move.stack_id);
      return;
    }
    console.warn("A dropped row has gone back.", error);
  }
  // Nothing has placed it: the item has stayed where it was.
  if (isPlaced || !takeDroppedRow(move.stack_id)) return;
  const record = locateStackItem(account.stack, move.stack_id)?.item;
  const panel = record && panelOfFolder(record.parent_id);
  if (panel) placeRow(row, panel, record);
  else takeRow(row);
}

/** The item that stands before an element of a list, leaving out those that are moved; null when there is none. */
function itemBefore(element: Element, moved: ReadonlySet<number>): number | null {
  const isOther = (row: Element) =>
    row.matches(".menuItem:not(.hidden, [hidden], .deleting)") && !moved.has(rowId(row));
  for (let row = element.previousElementSibling; row; row = row.previousElementSibling) {
    if (isOther(row)) return rowId(row);
  }
  // What was typed over the list may leave out the items before the first row.
  let next = element.nextElementSibling;
  while (next && !isOther(next)) next = next.nextElementSibling;
  const panel = element.closest(".menuList.filtered");
  if (!next || !panel) return null;
  const items = childrenInOrder(account.stack, panelId(panel)).map(({ stack_id }) => stack_id);
  return items.slice(0, items.indexOf(rowId(next))).findLast((id) => !moved.has(id)) ?? null;
}
