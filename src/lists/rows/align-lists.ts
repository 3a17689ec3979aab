/**
 * Updates open lists after many items were moved in the tree. Moving rows one at a time would lay out the list after
 * each: with a thousand rows, the page would freeze for seconds.
 */
import { FOLDER, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { closeAfter } from "../opening/reveal.ts";
import { newItemSlot, panelAfter, panelId, panelOfFolder, rowId, rowsIn, setRowOpen } from "../panels/panels.ts";
import { buildRowsSoon, itemsOf, reserveRemainingHeight } from "./folder-rows.ts";
import { loadIconLater, loadIconsInView } from "./icons-in-view.ts";
import { makeItem } from "./row.ts";

/**
 * Updates the open lists of these folders to match the tree. Rows that are already in the right place stay, with their
 * focus.
 */
export function alignLists(folders: Iterable<number>): void {
  const active = document.activeElement as HTMLElement | null;
  const panels = [...folders].flatMap((id) => panelOfFolder(id) ?? []);
  for (const panel of panels) closeLeftFolder(panel);
  /** Rows that are being moved from one list to another */
  const taken = new Map<number, HTMLElement>();
  // Go through all lists first, because a list may need rows from a later one.
  const parts = panels.flatMap((panel) => {
    const items = panel.isConnected ? itemsOf(panel) : [];
    const rows = panel.isConnected ? rowsIn(panel).map((row) => ({ row, id: rowId(row) })) : [];
    // After an answer of the server, most lists are already up to date.
    const isRight = rows.length === items.length && rows.every(({ id }, place) => id === items[place]!.stack_id);
    return isRight ? [] : [{ panel, items, reach: removeMisplacedRows(panel, rows, items, taken) }];
  });
  for (const { items, panel, reach } of parts) {
    fillGaps(panel, items.slice(0, reach), taken);
    reserveRemainingHeight(panel);
    buildRowsSoon(panel);
  }
  if (parts.length) loadIconsInView();
  if (active?.isConnected && active !== document.activeElement) active.focus({ preventScroll: true });
}

/** Closes the panel that was opened from a list if its item no longer exists, or is a folder that has left the list. */
function closeLeftFolder(panel: HTMLElement): void {
  const next = panelAfter(panel);
  if (!next) return;
  const open = locateStackItem(account.stack, panelId(next));
  if (!open || (open.item.is_url === FOLDER && open.parentId !== panelId(panel))) closeAfter(panel);
}

/** Removes rows that are in the wrong place. Returns how many items the list contains, as far as it was built. */
function removeMisplacedRows(
  panel: HTMLElement,
  rows: readonly { row: HTMLElement; id: number }[],
  items: readonly StackRecord[],
  taken: Map<number, HTMLElement>,
): number {
  const places = new Map(items.map(({ stack_id }, place) => [stack_id, place]));
  const isWhole = panel.matches(".fully-loaded");
  const standing = rows
    .map(({ id, row }) => ({ row, id, place: places.get(id) ?? -1 }))
    // The others are being dragged or deleted.
    .filter(({ id, row }) => id !== account.draggedStackId && !row.classList.contains("collapsing"));
  const own = standing.filter(({ place }) => place >= 0);
  const staying = new Set(longestRise(own.map(({ place }) => place)).map((index) => own[index]!));
  for (const each of standing) {
    if (staying.has(each)) continue;
    taken.set(each.id, each.row);
    each.row.remove();
  }
  return isWhole ? items.length : ([...staying].at(-1)?.place ?? -1) + 1;
}

/** Inserts the missing rows between those that are still there. */
function fillGaps(panel: HTMLElement, items: readonly StackRecord[], taken: ReadonlyMap<number, HTMLElement>): void {
  const rows = new Map(rowsIn(panel).map((row) => [rowId(row), row]));
  const next = panelAfter(panel);
  const openId = next && panelId(next);
  let missing = document.createDocumentFragment();
  for (const record of items) {
    const { stack_id: id } = record;
    const standing = rows.get(id);
    if (standing) {
      if (missing.firstChild) standing.before(missing);
      missing = document.createDocumentFragment();
      continue;
    }
    const row = taken.get(id) ?? makeItem(record, { hasIcon: false });
    if (!taken.has(id)) loadIconLater(row);
    row.setAttribute("parent_id", String(panelId(panel)));
    if (row.matches(".selected") !== (id === openId)) setRowOpen(row, id === openId);
    missing.append(row);
  }
  newItemSlot(panel)?.before(missing);
}

/** The indexes of the longest increasing subsequence in a list of distinct numbers */
function longestRise(numbers: readonly number[]): number[] {
  /** For each length, the index of the last and lowest possible number of an increasing sequence of that length */
  const ends: number[] = [];
  const previous: number[] = [];
  for (const [index, number] of numbers.entries()) {
    let low = 0;
    for (let high = ends.length; low < high; ) {
      const middle = (low + high) >> 1;
      if (numbers[ends[middle]!]! < number) low = middle + 1;
      else high = middle;
    }
    previous[index] = ends[low - 1] ?? -1;
    ends[low] = index;
  }
  const rise: number[] = [];
  for (let index = ends.at(-1) ?? -1; index >= 0; index = previous[index]!) rise.push(index);
  return rise.reverse();
}
