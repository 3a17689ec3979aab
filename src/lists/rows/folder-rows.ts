/**
 * The rows of a folder's panel. They show the folder's items from the first one on, in order: a list only builds the
 * rows that come into view, and reserves space for the rest. So a folder with ten thousand links opens as fast as one
 * with ten. Its last row tells how far a list is built, so there is no counter that could be wrong.
 */
import { childrenInOrder, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { decryptFolder } from "../../encryption/index.ts";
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
import { filterOf, matchingItems, showFilter, showHasMatches } from "./list-filter.ts";
import { makeItem } from "./row.ts";

/** The height up to which a list is always built, in pixels */
const MIN_HEIGHT = 800;
/** How many rows are built below the visible ones */
const AHEAD = 10;
/** The same during scrolling: as many rows as can be passed until the next check */
const AHEAD_OF_SCROLLING = 60;
/**
 * Rows per frame: enough to fill a tall window, but few enough to scroll smoothly. Fewer would hardly be smoother,
 * because the layout of the existing rows takes most of the time.
 */
const SLICE = 80;

/** A list that is being built. Each panel has only one build; callers that need more rows raise its `aim`. */
interface Build {
  aim: number;
  /** Resolves when the next rows exist. */
  next: Promise<void>;
}

const builds = new WeakMap<HTMLElement, Build>();

/**
 * Builds a folder's rows up to the given number of items, by default as many as are visible and some more. The first
 * rows exist when this returns, the last ones when its promise resolves.
 */
export async function loadStack(folderId: number, panel = panelOfFolder(folderId), count?: number): Promise<void> {
  if (!panel || !newItemSlot(panel)) return;
  const aim = count ?? countInView(panel);
  const opening = decryptFolder(folderId, aim);
  if (opening) {
    await opening;
    if (!panel.isConnected) return;
  }
  const running = builds.get(panel);
  if (running) running.aim = Math.max(running.aim, aim);
  else if (passedItems(panel)) continueLater(panel, aim);
  else buildSlice(panel, aim);
  while (builds.has(panel) && passedItems(panel) < aim) await builds.get(panel)!.next;
}

/** Builds the visible part of every open list. Called during scrolling. */
export function checkLoadMoreStacks(): void {
  for (const panel of folderPanels()) void loadStack(panelId(panel), panel, countInView(panel, AHEAD_OF_SCROLLING));
  loadIconsInView();
}

/** Lists that may have room for more rows now */
const changed = new Set<HTMLElement>();

/**
 * Builds the visible part of a list before the next frame. Call this after removing rows: building immediately would
 * cause a layout for each of them.
 */
export function buildRowsSoon(panel: HTMLElement): void {
  changed.add(panel);
  if (changed.size > 1) return;
  void nextFrame().then(() => {
    const panels = [...changed].filter((each) => each.isConnected);
    changed.clear();
    for (const each of panels) void loadStack(panelId(each), each);
  });
}

/**
 * Resolves with an item's row, which is built first if necessary. Resolves with undefined if the folder doesn't contain
 * the item.
 */
export async function ensureRowRendered(
  folderId: number,
  stackId: number,
  panel = panelOfFolder(folderId),
): Promise<HTMLElement | undefined> {
  const place = childrenInOrder(account.stack, folderId).findIndex((record) => record.stack_id === stackId);
  if (!panel || place < 0) return undefined;
  // The requested row may not match the filter.
  filterRows(panel, "");
  if (!rowIn(panel, stackId)) await loadStack(folderId, panel, place + 1);
  return rowIn(panel, stackId);
}

/** Builds a list again because its items have moved. Keeps the scroll position and the focused item. */
export async function reloadListRows(folderId: number, panel = panelOfFolder(folderId)): Promise<void> {
  if (!panel) return;
  const inView = countInView(panel);
  const opening = decryptFolder(folderId, inView);
  if (opening) await opening;
  rebuild(panel, inView);
  await loadStack(folderId, panel, inView);
}

/**
 * Filters a list to the items that begin with a text. An empty text removes the filter. The focus stays on its item if
 * that is still in the list.
 */
export function filterRows(panel: HTMLElement, text: string): void {
  if (filterOf(panel) === text) return;
  showFilter(panel, text);
  const show = () => {
    rebuild(panel, Math.floor(MIN_HEIGHT / rowHeight()) + AHEAD);
    // A large window has room for more.
    buildRowsSoon(panel);
    showHasMatches(panel, rowsIn(panel).length > 0);
  };
  show();
  // Items that haven't been decrypted yet match no filter.
  void decryptFolder(panelId(panel))?.then(() => {
    if (panel.isConnected && filterOf(panel) === text) show();
  });
}

/** Rows in use: the open one, and the one that has the focus, or had it before a dialog */
const HELD = ".selected, .focus, .last-focus";

/**
 * Builds a list again, down to the given row, and in any case down to the rows that are in use. If the user is writing
 * in the field after the last row, all rows are needed.
 */
function rebuild(panel: HTMLElement, aim: number): void {
  const known = new Map(rowsIn(panel).map((row) => [rowId(row), row]));
  const active = document.activeElement as HTMLElement | null;
  const focused = active?.closest(".menuItem");
  const held = [...known.values()].filter((row) => row.matches(HELD));
  for (const row of known.values()) row.remove();
  // Do this before the next layout: if the list was shorter for a moment, it would scroll up.
  reserveRemainingHeight(panel);
  const items = itemsOf(panel);
  const isWriting = active === newItemSlot(panel);
  // The item that is open in the next panel needs a row, even if the filter has hidden it until now.
  const open = panelAfter(panel);
  const ids = [...held.map(rowId), ...(open ? [panelId(open)] : [])];
  const reach = isWriting ? items.length : Math.max(0, ...ids.map((id) => placeOf(id, panel, items) + 1));
  builds.delete(panel);
  buildSlice(panel, Math.max(aim, reach), { count: Math.max(SLICE, reach), known });
  const hadFocus = active !== document.activeElement && held.some((row) => row === focused);
  if (hadFocus) (active?.isConnected ? active : (rowsIn(panel)[0] ?? listOf(panel))).focus({ preventScroll: true });
}

/**
 * Puts the row of an item in its place among its siblings. All rows are added to an existing list in this way. Returns
 * false if the list hasn't been built that far yet; the row is then added with the others.
 */
export function placeRow(row: HTMLElement, panel: HTMLElement, record: StackRecord): boolean {
  const items = itemsOf(panel);
  const place = placeOf(record.stack_id, panel, items);
  const next = place < 0 ? undefined : nextInList(place, panel, row);
  // A row that is already in place keeps its focus and its state.
  if (!next || !isDirectlyBefore(row, next, panel)) {
    row.remove();
    const passed = passedItems(panel);
    if (next && (place < passed || (place === passed && place === items.length - 1))) next.before(row);
  }
  row.setAttribute("parent_id", String(panelId(panel)));
  reserveRemainingHeight(panel);
  return row.isConnected;
}

/** Removes a row from its list and closes the gap. */
export function removeRow(row: HTMLElement): void {
  const panel = row.closest<HTMLElement>(".menuList");
  row.remove();
  if (panel) reserveRemainingHeight(panel);
}

/** Shows a new or changed item in the open panel of its folder. Replaces its previous row if there is one. */
export function addItem(
  record: StackRecord,
  panel = panelOfFolder(record.parent_id),
  existingRow?: HTMLElement,
): HTMLElement {
  const row = makeItem(record);
  if (existingRow?.isConnected) {
    if (existingRow.classList.contains("selected")) setRowOpen(row, true);
    existingRow.replaceWith(row);
    // Earlier items may have no rows yet either, because several windows are adding some.
  } else if (panel && !placeRow(row, panel, record)) void loadStack(panelId(panel), panel);
  backgroundProxy.wakeBackgroundProxyProcessing();
  return row;
}

/** The items that a folder's panel shows, in order */
export function itemsOf(panel: HTMLElement): readonly StackRecord[] {
  return matchingItems(panel, shownItems(panelId(panel)));
}

/** Returns how many of the folder's items there are up to the one in the last row. */
function passedItems(panel: HTMLElement): number {
  const items = itemsOf(panel);
  let passed = 0;
  for (let row = newItemSlot(panel)?.previousElementSibling; row && !passed; row = row.previousElementSibling) {
    passed = placeOf(rowId(row), panel, items) + 1;
  }
  return passed;
}

/** The index of an item in its panel; -1 if it is elsewhere */
function placeOf(stackId: number, panel: HTMLElement, items: readonly StackRecord[]): number {
  const record = locateStackItem(account.stack, stackId, panelId(panel))?.item;
  if (!record) return -1;
  const place = record.order_id - 1;
  return items[place] === record ? place : items.indexOf(record);
}

/**
 * The element that will follow an item's row. It is close to the item's index, because a list contains few other
 * elements.
 */
function nextInList(place: number, panel: HTMLElement, row: HTMLElement): Element {
  const items = itemsOf(panel);
  const rows = listOf(panel).children;
  const slot = newItemSlot(panel)!;
  const placeAt = (index: number) => (rows[index] === row ? -1 : placeOf(rowId(rows[index]!), panel, items));
  let index = Math.min(place, rows.length - 1);
  while (index > 0 && (placeAt(index) < 0 || placeAt(index) > place)) index--;
  while (rows[index] !== slot && placeAt(index) < place) index++;
  if (rows[index] !== slot) return rows[index]!;
  // Items that are being added at the end come after all existing rows.
  while (index > 0 && rows[index - 1]!.matches(".expectedItem")) index--;
  return rows[index]!;
}

/**
 * Whether a row is directly before another one, ignoring elements without a fixed place, such as a row that was just
 * dropped
 */
function isDirectlyBefore(row: HTMLElement, next: Element, panel: HTMLElement): boolean {
  const items = itemsOf(panel);
  let after = row.parentElement === next.parentElement ? row.nextElementSibling : null;
  while (after && after !== next && placeOf(rowId(after), panel, items) < 0) after = after.nextElementSibling;
  return after === next;
}

/** Builds the next rows. Reuses `known` rows, which already have their icons. */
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
  continueLater(panel, aim);
}

/** Leaves the missing rows to the next frames, with a single layout in each. */
function continueLater(panel: HTMLElement, aim: number): void {
  reserveRemainingHeight(panel);
  if (passedItems(panel) >= Math.min(aim, itemsOf(panel).length)) {
    builds.delete(panel);
    return;
  }
  const build: Build = { aim, next: nextFrame().then(continueBuild) };
  function continueBuild(): void {
    // The list was started again in the meantime.
    if (builds.get(panel) !== build) return;
    if (panel.isConnected) buildSlice(panel, build.aim);
    else builds.delete(panel);
  }
  builds.set(panel, build);
}

/** Resolves just before the next frame is drawn. Hidden pages don't draw any, so there it resolves immediately. */
function nextFrame(): Promise<unknown> {
  return new Promise((resolve) => (document.hidden ? setTimeout(resolve) : requestAnimationFrame(resolve)));
}

/** Reserves the height of the rows that are still to be built, so that the list scrolls as if it was complete. */
export function reserveRemainingHeight(panel: HTMLElement): void {
  const remaining = itemsOf(panel).length - passedItems(panel);
  let rest = panel.querySelector<HTMLElement>(":scope > .loadMore");
  if (!rest && remaining) {
    rest = document.createElement("div");
    rest.className = "loadMore";
    panel.append(rest);
  }
  if (rest) rest.style.height = `${remaining * rowHeight()}px`;
  panel.classList.toggle("fully-loaded", !remaining);
  // Until the list is complete, the field is in the place of the next row, and typed text wouldn't be visible. While an
  // account is loading it has no `sync`, and items that were added now would be missing in the rest of the tree.
  newItemSlot(panel)!.inert = remaining > 0 || account.sync === undefined;
}

/** Returns how many rows reach down to the end of the visible part, plus some more. */
function countInView(panel: HTMLElement, ahead = AHEAD): number {
  const strip = panelStrip();
  const scroller = strip.verticalScrollElementFor(panel);
  const bottom = scroller ? scroller.scrollTop + scroller.clientHeight : 0;
  const scale = strip.state?.scale ?? 1;
  return Math.floor(Math.max(MIN_HEIGHT, bottom / scale) / rowHeight()) + ahead;
}
