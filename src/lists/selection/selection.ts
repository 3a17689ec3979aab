/** Selecting several items: one by one with Alt, or as a range with Shift. The menu for them uses `objMultiSelect`. */
import { locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { panelStrip, rowId, rowsOfItem } from "../panels/panels.ts";
import { markRows } from "../rows/mark-rows.ts";
import { updateSelectionActions } from "./selection-actions.ts";

/** The selected items by id, in all folders */
export const objMultiSelect = new Map<number, StackRecord>();

/** A range that grows and shrinks with each click while Shift is held */
interface ShiftSelection {
  /** The element that contains the rows of the range */
  list: HTMLElement;
  /** The row where the range starts */
  anchor: HTMLElement;
  /** True selects rows, false deselects them. */
  selecting: boolean;
  /** Whether each row was selected before it became part of the range */
  before: Map<HTMLElement, boolean>;
  range: Set<HTMLElement>;
  /** Aborts the listeners of the range. */
  ended: AbortController;
}

let shiftSelection: ShiftSelection | undefined;

const CHOSEN = "multiSelect";

/** Selects or deselects an item. */
export function multiSelect(parentId: number, stackId: number, on: boolean): boolean {
  const record = locateStackItem(account.stack, stackId, parentId)?.item;
  if (on && record) objMultiSelect.set(stackId, record);
  else objMultiSelect.delete(stackId);
  for (const row of rowsOfItem(stackId)) row.classList.toggle(CHOSEN, on);
  void updateSelectionActions(objMultiSelect);
  return on;
}

/** Deselects the given items, or all. For a thousand items, this is much faster than one by one. */
export function deselectItems(ids?: Iterable<number>): void {
  resetShiftSelection();
  for (const id of [...(ids ?? objMultiSelect.keys())]) objMultiSelect.delete(id);
  // Rows that haven't been marked yet don't need it any more.
  showChosen(document.querySelectorAll<HTMLElement>(`#menuStack .menuItem.${CHOSEN}`));
  void updateSelectionActions(objMultiSelect);
}

function showChosen(rows: Iterable<HTMLElement>): void {
  markRows(rows, CHOSEN, (id) => objMultiSelect.has(id));
}

/** Sets whether a row's item is selected. By default, changes its current state. */
export function setRowSelection(row: HTMLElement, on = !objMultiSelect.has(rowId(row))): boolean {
  return multiSelect(Number(row.getAttribute("parent_id")), rowId(row), on);
}

/** Selects or deselects a row's item independently of any range. */
export function toggleItemSelection(row: HTMLElement): void {
  resetShiftSelection();
  setRowSelection(row);
}

/** Extends the range to a row. */
export function multiShiftSelect(row: HTMLElement): void {
  const list = row.closest<HTMLElement>(".listPH");
  const rows = list ? [...list.querySelectorAll<HTMLElement>(":scope > .menuItem")] : [];
  const place = rows.indexOf(row);
  if (!list || !row.isConnected || place < 0) return;
  if (shiftSelection?.list !== list || !rows.includes(shiftSelection.anchor)) startShiftSelection(list, row);

  const { anchor, before, range, selecting } = shiftSelection!;
  const from = rows.indexOf(anchor);
  const reached = new Set(rows.slice(Math.min(from, place), Math.max(from, place) + 1));
  for (const each of reached) {
    if (!before.has(each)) before.set(each, objMultiSelect.has(rowId(each)));
    chooseRow(each, selecting);
  }
  for (const each of range) if (!reached.has(each)) chooseRow(each, before.get(each)!);
  showChosen(new Set([...reached, ...range]));
  shiftSelection!.range = reached;
  void updateSelectionActions(objMultiSelect);
}

/** Clears the selection whenever an account is left. */
export function installSelection(): void {
  account.setUnloading(() => {
    resetShiftSelection();
    objMultiSelect.clear();
    void updateSelectionActions(objMultiSelect);
  });
}

/** Replaces the records in the selection after the account's tree has been replaced. */
export function renewSelection(): void {
  for (const id of [...objMultiSelect.keys()]) {
    const record = locateStackItem(account.stack, id)?.item;
    if (record) objMultiSelect.set(id, record);
    else objMultiSelect.delete(id);
  }
  void updateSelectionActions(objMultiSelect);
}

/** Removes deleted items from the selection. */
export function removeFromSelection(records: readonly StackRecord[]): void {
  const chosen = objMultiSelect.size;
  for (const { stack_id } of records) objMultiSelect.delete(stack_id);
  if (objMultiSelect.size < chosen) void updateSelectionActions(objMultiSelect);
}

/** Ends the range. Its items stay selected. */
export function resetShiftSelection(): void {
  shiftSelection?.ended.abort();
  shiftSelection = undefined;
}

function startShiftSelection(list: HTMLElement, anchor: HTMLElement): void {
  resetShiftSelection();
  const ended = new AbortController();
  shiftSelection = {
    list,
    anchor,
    selecting: !objMultiSelect.has(rowId(anchor)),
    before: new Map(),
    range: new Set(),
    ended,
  };
  const options = { capture: true, signal: ended.signal };
  window.addEventListener("keyup", (event) => !event.shiftKey && resetShiftSelection(), options);
  window.addEventListener(
    "keydown",
    (event) => (!event.shiftKey || event.key === "Escape") && resetShiftSelection(),
    options,
  );
  window.addEventListener("blur", (event) => event.target === window && resetShiftSelection(), options);
  window.addEventListener(
    "click",
    (event) => (!event.shiftKey || !list.contains(event.target as Node)) && resetShiftSelection(),
    options,
  );
  document.body.addEventListener("unload", resetShiftSelection, options);
  window.addEventListener("wheel", (event) => scrollDown(event, list), { ...options, passive: false });
}

/** While Shift is held, wheels scroll sideways, so the last row of a long range couldn't be reached. */
function scrollDown(event: WheelEvent, list: HTMLElement): void {
  if (!event.shiftKey || !list.contains(event.target as Node)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  // Some systems have already swapped the axes.
  panelStrip()
    .verticalScrollElementFor(list)
    ?.scrollBy(0, event.deltaY || event.deltaX);
}

/** Selects one of the many rows in a range. The caller updates the display and the menu. */
function chooseRow(row: HTMLElement, on: boolean): void {
  const stackId = rowId(row);
  if (objMultiSelect.has(stackId) === on) return;
  const record = locateStackItem(account.stack, stackId, row.getAttribute("parent_id"))?.item;
  if (on && record) objMultiSelect.set(stackId, record);
  else objMultiSelect.delete(stackId);
}
