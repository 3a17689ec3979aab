/** Lays rows down where they were dropped, and has their items moved there. */
import { childrenInOrder, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { account } from "../../server/state/index.ts";
import { type Destination, moveStackItem, moveStackItems, type WantedMove } from "../../server/sync/index.ts";
import { closeAfter } from "../opening/reveal.ts";
import { newItemSlot, panelAfter, panelId, panelOfFolder, rowId, rowIn } from "../panels/panels.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { alignLists } from "../rows/align-lists.ts";
import { filterRows, loadStack, takeRow } from "../rows/folder-rows.ts";
import { type ShownMove, showMove } from "./moved-rows.ts";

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

/** Puts the row there at once. `showMove` comes first, or the list that it leaves would build it anew. */
export function layDown(row: HTMLElement, record: StackRecord, { folderId, marker }: DropTarget): void {
  const source = row.closest<HTMLElement>(".menuList");
  const open = source && panelAfter(source);
  if (source && open && panelId(source) !== folderId && panelId(open) === record.stack_id) closeAfter(source);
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
 * Has the item of a row that was laid down moved, after the moves before it. When it can't be moved, the row goes back.
 * `onPlaced` runs when the item stands in its new place.
 */
export async function moveDroppedRow(move: WantedMove, shown: ShownMove, onPlaced?: () => void): Promise<void> {
  const show = () => {
    // It may not fit what was typed over the list.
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
    if (codeOf(error) !== REQUEST_CANCELED) console.warn("A dropped row has gone back.", error);
  }
}

/**
 * Has several items moved together. Their rows lie in the new place at once. Resolves when the server has taken the move over; when
 * it hasn't, they go back, and it rejects.
 */
export async function moveDroppedRows(
  records: readonly StackRecord[],
  destination: Destination,
  show?: () => void,
): Promise<void> {
  const shown = showMove(records, destination);
  alignLists(shown.folders);
  const ids = records.map(({ stack_id }) => stack_id);
  await untilPlaced(shown, show, (onPlaced) => moveStackItems(ids, destination, { onPlaced }));
}

/** Lets rows lie where they were dropped until a move has placed their items. Without that, they go back. */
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
