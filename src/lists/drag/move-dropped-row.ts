/** Puts rows where they were dropped, and moves their items there. */
import { childrenInOrder, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { account } from "../../server/state/index.ts";
import { type Destination, moveStackItem, moveStackItems, type WantedMove } from "../../server/sync/index.ts";
import { closeAfter } from "../opening/reveal.ts";
import { newItemSlot, panelAfter, panelId, panelOfFolder, rowId, rowIn } from "../panels/panels.ts";
import { keepViewInPlace, scrollRowIntoView } from "../panels/reveal-row.ts";
import { alignLists } from "../rows/align-lists.ts";
import { filterRows, loadStack, removeRow } from "../rows/folder-rows.ts";
import { type ShownMove, showMove } from "./moved-rows.ts";

/** Where a dropped row goes: behind another row of a list, or into a folder */
export interface DropTarget {
  folderId: number;
  /** Marks the place in the list; missing when the row goes into a folder. */
  marker?: HTMLElement;
}

/** The move for a drop; undefined if the item is already there. */
export function moveFor(row: HTMLElement, record: StackRecord, target: DropTarget): WantedMove | undefined {
  const { folderId, marker } = target;
  const { stack_id } = record;
  const moved = new Set([stack_id]);
  const isInList = marker && panelOfFolder(folderId)?.contains(row);
  if (isInList && itemBefore(marker, moved) === itemBefore(row, moved)) return undefined;
  return { stack_id, ...destinationFor(target, moved) };
}

/**
 * Finds the place again once the moves before this one have ended: where the fewest items are on the wrong side of the
 * marker. The rows can't tell by then, because some may have gone back, after a refused move or while changes by others
 * are applied.
 */
function placeAmong(marker: HTMLElement, leaderId: number | null): (siblings: readonly StackRecord[]) => number | null {
  const isBefore = new Map<number, boolean>();
  let isPassed = false;
  for (const row of marker.parentElement!.children) {
    if (row === marker) isPassed = true;
    else isBefore.set(rowId(row), !isPassed);
  }
  // The item may be filtered out of the list.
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

/** The destination of several dropped items. Their own rows don't count, since they will be gone by then. */
export function destinationFor({ folderId, marker }: DropTarget, moved: ReadonlySet<number>): Destination {
  if (!marker) return { parent_id: folderId, order_id: Number.MAX_SAFE_INTEGER };
  const leaderId = itemBefore(marker, moved);
  const leader = leaderId === null ? undefined : locateStackItem(account.stack, leaderId)?.item;
  return { parent_id: folderId, order_id: (leader?.order_id ?? 0) + 1, follows: placeAmong(marker, leaderId) };
}

/** Puts the row in its new place at once. Call `showMove` first, or the list that it leaves would add it again. */
export function placeDroppedRow(row: HTMLElement, record: StackRecord, { folderId, marker }: DropTarget): void {
  const source = row.closest<HTMLElement>(".menuList");
  const open = source && panelAfter(source);
  if (source && open && panelId(source) !== folderId && panelId(open) === record.stack_id) closeAfter(source);
  const panel = panelOfFolder(folderId);
  const slot = panel?.matches(".fully-loaded") ? newItemSlot(panel) : null;
  const next = marker ?? slot;
  if (source !== panel || !next) removeRow(row);
  next?.before(row);
  if (next) row.setAttribute("parent_id", String(folderId));
  // The old list now has room for more rows.
  if (source && source !== panel) void loadStack(panelId(source), source);
}

/**
 * Moves the item of a dropped row, after the moves before it. If that fails, the row goes back. `onPlaced` is called
 * when the item is in its new place.
 */
export async function moveDroppedRow(move: WantedMove, shown: ShownMove, onPlaced?: () => void): Promise<void> {
  const show = () => {
    // The row may not match the filter of the list.
    const panel = panelOfFolder(move.parent_id);
    if (panel?.matches(".filtered")) {
      filterRows(panel, "");
      const row = rowIn(panel, move.stack_id);
      if (row) scrollRowIntoView(row);
    }
    onPlaced?.();
  };
  try {
    await untilPlaced(shown, show, (onPlaced) => moveStackItem(move, { onPlaced }));
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) console.warn("A dropped row was moved back.", error);
  }
}

/**
 * Moves several items together. Their rows are in the new place at once. Resolves when the server has saved the move;
 * if it fails, the rows go back and the promise rejects.
 */
export async function moveDroppedRows(
  records: readonly StackRecord[],
  destination: Destination,
  show?: () => void,
): Promise<void> {
  const ids = records.map(({ stack_id }) => stack_id);
  const sources = [...new Set(records.map(({ parent_id }) => parent_id))].flatMap((id) => panelOfFolder(id) ?? []);
  const views = sources.map((panel) => keepViewInPlace(panel, new Set(ids)));
  const shown = showMove(records, destination);
  alignLists(shown.folders);
  for (const restoreView of views) restoreView();
  await untilPlaced(shown, show, (onPlaced) => moveStackItems(ids, destination, { onPlaced }));
}

/** Keeps rows where they were dropped until their items have been moved. If that never happens, they go back. */
async function untilPlaced(
  { end, folders }: ShownMove,
  show: (() => void) | undefined,
  move: (onPlaced: () => void) => Promise<void>,
): Promise<void> {
  try {
    await move(() => {
      end();
      show?.();
    });
  } finally {
    if (end()) alignLists(folders);
  }
}

/** The item before an element of a list, ignoring the moved ones; null if there is none. */
function itemBefore(element: Element, moved: ReadonlySet<number>): number | null {
  const isOther = (row: Element) =>
    row.matches(".menuItem:not(.hidden, [hidden], .deleting)") && !moved.has(rowId(row));
  for (let row = element.previousElementSibling; row; row = row.previousElementSibling) {
    if (isOther(row)) return rowId(row);
  }
  // In a filtered list, the items before the first row may be hidden.
  let next = element.nextElementSibling;
  while (next && !isOther(next)) next = next.nextElementSibling;
  const panel = element.closest(".menuList.filtered");
  if (!next || !panel) return null;
  const items = childrenInOrder(account.stack, panelId(panel)).map(({ stack_id }) => stack_id);
  return items.slice(0, items.indexOf(rowId(next))).findLast((id) => !moved.has(id)) ?? null;
}
