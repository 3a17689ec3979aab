/**
 * The rows of a folder's panel. They are always a beginning of the folder's items, in their order: a list builds what is
 * looked at and keeps the place of the rest, so that a folder of ten thousand links opens like one of ten. How far a list is
 * built can be read from its last row, so nothing counts along and nothing can get out of step.
 */

import { childrenInOrder, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { openFolder } from "../../encryption/index.ts";
import { account } from "../../server/state/index.ts";
import { shownItems } from "../drag/moved-rows.ts";
import {
  folderPanels,
  listOf,
  newItemSlot,
  panelAfter,
  panelId,
  panelOfFolder,
  panelStrip,
  rowHeight,
  rowId,
  rowIn,
  rowsIn,
  setRowOpen,
} from "../panels/panels.ts";
import { backgroundProxy } from "../site-data/background-proxy.ts";
import { loadIconLater, loadIconsInView } from "./icons-in-view.ts";
import { filterOf, fittingItems, showFilter } from "./list-filter.ts";
import { makeItem } from "./row.ts";

/** A list is built at least this far down. */
const LEAST_HEIGHT = 800;
/** Rows that are built ahead of the visible ones. */
const AHEAD = 10;
/** The same while somebody scrolls: as far as a quick hand gets until the next look. */
const AHEAD_OF_SCROLLING = 60;
/**
 * Rows that one frame builds: a high window full, and few enough for a smooth scroll. Fewer would hardly make it smoother,
 * since laying out the rows that are there takes most of the time.
 */
const SLICE = 80;

/** A list that is being built. There is one build for each panel; who needs more rows raises its aim. */
interface Build {
  aim: number;
  /** Resolves with the next rows. */
  next: Promise<void>;
}

const builds = new WeakMap<HTMLElement, Build>();

/**
 * Builds a folder's rows until so many of its items have passed, by default as many as are in view and some ahead. The
 * first rows are there when this returns, the last ones when its promise resolves.
 */
export async function loadStack(folderId: number, panel = panelOfFolder(folderId), count?: number): Promise<void> {
  if (!panel || !newItemSlot(panel)) return;
  const aim = count ?? countInView(panel);
  const opening = openFolder(folderId, aim);
  if (opening) {
    await opening;
    if (!panel.isConnected) return;
  }
  const running = builds.get(panel);
  if (running) running.aim = Math.max(running.aim, aim);
  else if (passedItems(panel)) goOn(panel, aim);
  else buildSlice(panel, aim);
  while (builds.has(panel) && passedItems(panel) < aim) await builds.get(panel)!.next;
}

/** Builds every open list down to what is in view by now. Called while somebody scrolls. */
export function checkLoadMoreStacks(): void {
  for (const panel of folderPanels()) void loadStack(panelId(panel), panel, countInView(panel, AHEAD_OF_SCROLLING));
  loadIconsInView();
}

/** Lists that may show more by now. */
const changed = new Set<HTMLElement>();

/**
 * Builds a list down to what is in view, with the next frame. Whoever takes rows out calls this: to look at once would lay the
 * list out for each of them.
 */
export function loadSoon(panel: HTMLElement): void {
  changed.add(panel);
  if (changed.size > 1) return;
  void nextFrame().then(() => {
    const panels = [...changed].filter((each) => each.isConnected);
    changed.clear();
    for (const each of panels) void loadStack(panelId(each), each);
  });
}

/** An item's row, built first where necessary; nothing when the folder doesn't show the item. */
export async function ensureRowRendered(
  folderId: number,
  stackId: number,
  panel = panelOfFolder(folderId),
): Promise<HTMLElement | undefined> {
  const place = childrenInOrder(account.stack, folderId).findIndex((record) => record.stack_id === stackId);
  if (!panel || place < 0) return undefined;
  // What somebody has asked for may not fit what was typed before.
  filterRows(panel, "");
  if (!rowIn(panel, stackId)) await loadStack(folderId, panel, place + 1);
  return rowIn(panel, stackId);
}

/** Builds a list anew, because its items have other places. It stays where it is scrolled to, and the focus on its item. */
export async function reloadListRows(folderId: number, panel = panelOfFolder(folderId)): Promise<void> {
  if (!panel) return;
  const inView = countInView(panel);
  const opening = openFolder(folderId, inView);
  if (opening) await opening;
  rebuild(panel, inView);
  await loadStack(folderId, panel, inView);
}

/** Shows of a list only the items that begin with a text, with "" all of them. The focus stays on its item, if that is there. */
export function filterRows(panel: HTMLElement, text: string): void {
  if (filterOf(panel) === text) return;
  showFilter(panel, text);
  const show = () => rebuild(panel, Math.floor(LEAST_HEIGHT / rowHeight()) + AHEAD);
  show();
  // What is still sealed fits nothing.
  void openFolder(panelId(panel))?.then(() => {
    if (panel.isConnected && filterOf(panel) === text) show();
  });
}

/** Rows that somebody comes back to: the open one, and the one with the focus, or that had it before a dialog took it. */
const HELD = ".selected, .focus, .last-focus";

/**
 * Begins a list anew, as far down as it is asked for and in any case down to the rows that somebody comes back to. Whoever
 * writes behind the last row needs all of them.
 */
function rebuild(panel: HTMLElement, aim: number): void {
  const known = new Map(rowsIn(panel).map((row) => [rowId(row), row]));
  const active = document.activeElement as HTMLElement | null;
  const focused = active?.closest(".menuItem");
  const held = [...known.values()].filter((row) => row.matches(HELD));
  for (const row of known.values()) row.remove();
  // Before anybody asks for the layout: a list that is short for a moment would scroll up.
  keepPlaceOfRest(panel);
  const items = itemsOf(panel);
  const isWriting = active === newItemSlot(panel);
  const reach = isWriting ? items.length : Math.max(0, ...held.map((row) => placeOf(rowId(row), panel, items) + 1));
  builds.delete(panel);
  buildSlice(panel, Math.max(aim, reach), { count: Math.max(SLICE, reach), known });
  const hadFocus = active !== document.activeElement && held.some((row) => row === focused);
  if (hadFocus) (active?.isConnected ? active : (rowsIn(panel)[0] ?? listOf(panel))).focus({ preventScroll: true });
}

/**
 * Puts an item's row where the item stands among its siblings. The one way for a row into a list that is there already.
 * Answers false when the list hasn't got that far: then the row comes with the others around it.
 */
export function placeRow(row: HTMLElement, panel: HTMLElement, record: StackRecord): boolean {
  const items = itemsOf(panel);
  const place = placeOf(record.stack_id, panel, items);
  const next = place < 0 ? undefined : nextInList(place, panel, row);
  // One that stands right keeps its focus, and whatever else it has begun.
  if (!next || !standsBefore(row, next, panel)) {
    row.remove();
    const passed = passedItems(panel);
    if (next && (place < passed || (place === passed && place === items.length - 1))) next.before(row);
  }
  row.setAttribute("parent_id", String(panelId(panel)));
  keepPlaceOfRest(panel);
  return row.isConnected;
}

/** Takes a row out of its list and closes the gap. */
export function takeRow(row: HTMLElement): void {
  const panel = row.closest<HTMLElement>(".menuList");
  row.remove();
  if (panel) keepPlaceOfRest(panel);
}

/** Shows a new or changed item in the open panel of its folder, in place of its old row when there is one. */
export function addItem(
  record: StackRecord,
  panel = panelOfFolder(record.parent_id),
  existingRow?: HTMLElement,
): HTMLElement {
  const row = makeItem(record);
  if (existingRow?.isConnected) {
    if (existingRow.classList.contains("selected")) setRowOpen(row, true);
    existingRow.replaceWith(row);
    // Others before it have no rows yet either, because several windows add at once.
  } else if (panel && !placeRow(row, panel, record)) void loadStack(panelId(panel), panel);
  backgroundProxy.wakeBackgroundProxyProcessing();
  return row;
}

/** What a folder's panel shows, in its order. */
export function itemsOf(panel: HTMLElement): readonly StackRecord[] {
  return fittingItems(panel, shownItems(panelId(panel)));
}

/** How many items the list has got past: up to the one of its last row. */
function passedItems(panel: HTMLElement): number {
  const items = itemsOf(panel);
  let passed = 0;
  for (let row = newItemSlot(panel)?.previousElementSibling; row && !passed; row = row.previousElementSibling) {
    passed = placeOf(rowId(row), panel, items) + 1;
  }
  return passed;
}

/** Where an item stands in what a panel shows, from 0; -1 when it lies elsewhere. */
function placeOf(stackId: number, panel: HTMLElement, items: readonly StackRecord[]): number {
  const record = locateStackItem(account.stack, stackId, panelId(panel))?.item;
  if (!record) return -1;
  const place = record.order_id - 1;
  return items[place] === record ? place : items.indexOf(record);
}

/** What comes behind the row that an item gets. It is near the item's place: few things but rows lie in a list. */
function nextInList(place: number, panel: HTMLElement, row: HTMLElement): Element {
  const items = itemsOf(panel);
  const rows = listOf(panel).children;
  const slot = newItemSlot(panel)!;
  const placeAt = (index: number) => (rows[index] === row ? -1 : placeOf(rowId(rows[index]!), panel, items));
  let index = Math.min(place, rows.length - 1);
  while (index > 0 && (placeAt(index) < 0 || placeAt(index) > place)) index--;
  while (rows[index] !== slot && placeAt(index) < place) index++;
  if (rows[index] !== slot) return rows[index]!;
  // What is on its way to the end comes behind everything that is there.
  while (index > 0 && rows[index - 1]!.matches(".expectedItem")) index--;
  return rows[index]!;
}

/** Whether nothing lies between a row and another one but what has no place of its own, such as a row that was just dropped. */
function standsBefore(row: HTMLElement, next: Element, panel: HTMLElement): boolean {
  const items = itemsOf(panel);
  let after = row.parentElement === next.parentElement ? row.nextElementSibling : null;
  while (after && after !== next && placeOf(rowId(after), panel, items) < 0) after = after.nextElementSibling;
  return after === next;
}

/** Builds the next rows. `known` ones are taken as they are: their icons are there. */
function buildSlice(
  panel: HTMLElement,
  aim: number,
  { count = SLICE, known }: { count?: number; known?: ReadonlyMap<number, HTMLElement> } = {},
): void {
  const items = itemsOf(panel);
  const passed = passedItems(panel);
  const end = Math.min(aim, passed + count, items.length);
  if (passed < end) {
    const next = panelAfter(panel);
    const openId = next && panelId(next);
    const rows = document.createDocumentFragment();
    for (const record of items.slice(passed, end)) {
      const existing = known?.get(record.stack_id);
      const row = existing ?? makeItem(record, { hasIcon: false });
      if (!existing) loadIconLater(row);
      if (record.stack_id === openId) setRowOpen(row, true);
      rows.append(row);
    }
    newItemSlot(panel)!.before(rows);
    loadIconsInView();
    backgroundProxy.wakeBackgroundProxyProcessing();
  }
  goOn(panel, aim);
}

/** Leaves what is missing to the next frames, each of which then lays the list out once. */
function goOn(panel: HTMLElement, aim: number): void {
  keepPlaceOfRest(panel);
  if (passedItems(panel) >= Math.min(aim, itemsOf(panel).length)) {
    builds.delete(panel);
    return;
  }
  const build: Build = { aim, next: nextFrame().then(continueBuild) };
  function continueBuild(): void {
    // The list has been begun anew meanwhile.
    if (builds.get(panel) !== build) return;
    if (panel.isConnected) buildSlice(panel, build.aim);
    else builds.delete(panel);
  }
  builds.set(panel, build);
}

/** Resolves just before the next frame is drawn; at once on a hidden page, which draws none. */
function nextFrame(): Promise<unknown> {
  return new Promise((resolve) => (document.hidden ? setTimeout(resolve) : requestAnimationFrame(resolve)));
}

/** Keeps the height of the rows that are still to be built, so that the list scrolls as if all were there. */
export function keepPlaceOfRest(panel: HTMLElement): void {
  const remaining = itemsOf(panel).length - passedItems(panel);
  let rest = panel.querySelector<HTMLElement>(":scope > .loadMore");
  if (!rest && remaining) {
    rest = document.createElement("div");
    rest.className = "loadMore";
    panel.append(rest);
  }
  if (rest) rest.style.height = `${remaining * rowHeight()}px`;
  panel.classList.toggle("fully-loaded", !remaining);
  // Until then it plays the next row, and nobody could see what they type. An account that is still on its way has no `sync`, and what was
  // added there would be missing in the rest.
  newItemSlot(panel)!.inert = remaining > 0 || account.sync === undefined;
}

/** How many rows reach to the end of what is in view, and some further. */
function countInView(panel: HTMLElement, ahead = AHEAD): number {
  const strip = panelStrip();
  const scroller = strip.verticalScrollElementFor(panel);
  const bottom = scroller ? scroller.scrollTop + scroller.clientHeight : 0;
  const scale = strip.state?.scale ?? 1;
  return Math.floor(Math.max(LEAST_HEIGHT, bottom / scale) / rowHeight()) + ahead;
}
