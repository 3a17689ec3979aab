/**
 * The rows of a folder's panel. They are always a beginning of the folder's items, in their order: a list builds what is
 * looked at and keeps the place of the rest, so that a folder of ten thousand links opens like one of ten. How far a list is
 * built can be read from its last row, so nothing counts along and nothing can get out of step.
 */

import { childrenInOrder, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { withoutMovedRows } from "../drag/moved-rows.ts";
import {
  folderPanels,
  listOf,
  newItemSlot,
  panelAfter,
  panelId,
  panelOfFolder,
  panelStrip,
  ROW_HEIGHT,
  rowId,
  rowIn,
  setRowOpen,
} from "../panels/panels.ts";
import { backgroundProxy } from "../site-data/background-proxy.ts";
import { loadIconLater, loadIconsInView } from "./icons-in-view.ts";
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

/** An item's row, built first where necessary; nothing when the folder doesn't show the item. */
export async function ensureRowRendered(
  folderId: number,
  stackId: number,
  panel = panelOfFolder(folderId),
): Promise<HTMLElement | undefined> {
  const place = childrenInOrder(account.stack, folderId).findIndex((record) => record.stack_id === stackId);
  if (!panel || place < 0) return undefined;
  if (!rowIn(panel, stackId)) await loadStack(folderId, panel, place + 1);
  return rowIn(panel, stackId);
}

/** Builds a list anew, because its items have other places. It stays where it is scrolled to, and the focus on its item. */
export async function reloadListRows(folderId: number, panel = panelOfFolder(folderId)): Promise<void> {
  if (!panel) return;
  const inView = countInView(panel);
  const focused = document.activeElement?.closest<HTMLElement>(".menuItem");
  const focusedId = focused && panel.contains(focused) ? rowId(focused) : undefined;
  for (const row of listOf(panel).querySelectorAll(":scope > .menuItem")) row.remove();
  // Before anybody asks for the layout: a list that is short for a moment would scroll up.
  keepPlaceOfRest(panel);
  await loadStack(folderId, panel, inView);
  if (focusedId === undefined || document.activeElement !== document.body) return;
  (rowIn(panel, focusedId) ?? listOf(panel).querySelector<HTMLElement>(".menuItem"))?.focus({ preventScroll: true });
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
  } else if (panel) placeRow(row, panel, record);
  backgroundProxy.wakeBackgroundProxyProcessing();
  return row;
}

function itemsOf(panel: HTMLElement): readonly StackRecord[] {
  return withoutMovedRows(childrenInOrder(account.stack, panelId(panel)));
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

/** Where an item stands in a panel's folder, from 0; -1 when it lies elsewhere. */
function placeOf(stackId: number, panel: HTMLElement, items: readonly StackRecord[]): number {
  const record = account.stack[panelId(panel)]?.[stackId]?.[0];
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
  return rows[index]!;
}

/** Whether nothing lies between a row and another one but what has no place of its own, such as a row that was just dropped. */
function standsBefore(row: HTMLElement, next: Element, panel: HTMLElement): boolean {
  const items = itemsOf(panel);
  let after = row.parentElement === next.parentElement ? row.nextElementSibling : null;
  while (after && after !== next && placeOf(rowId(after), panel, items) < 0) after = after.nextElementSibling;
  return after === next;
}

function buildSlice(panel: HTMLElement, aim: number): void {
  const items = itemsOf(panel);
  const passed = passedItems(panel);
  const end = Math.min(aim, passed + SLICE, items.length);
  if (passed < end) {
    const next = panelAfter(panel);
    const openId = next && panelId(next);
    const rows = document.createDocumentFragment();
    for (const record of items.slice(passed, end)) {
      const row = makeItem(record, { hasIcon: false });
      loadIconLater(row);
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
  const next = nextFrame().then(() => {
    if (panel.isConnected) buildSlice(panel, builds.get(panel)!.aim);
    else builds.delete(panel);
  });
  builds.set(panel, { aim, next });
}

/** Resolves just before the next frame is drawn; at once on a hidden page, which draws none. */
function nextFrame(): Promise<unknown> {
  return new Promise((resolve) => (document.hidden ? setTimeout(resolve) : requestAnimationFrame(resolve)));
}

/** Keeps the height of the rows that are still to be built, so that the list scrolls as if all were there. */
function keepPlaceOfRest(panel: HTMLElement): void {
  const remaining = itemsOf(panel).length - passedItems(panel);
  let rest = panel.querySelector<HTMLElement>(":scope > .loadMore");
  if (!rest && remaining) {
    rest = document.createElement("div");
    rest.className = "loadMore";
    // Scrolling would follow its upper edge, which moves down with every row.
    rest.style.overflowAnchor = "none";
    panel.append(rest);
  }
  if (rest) rest.style.height = `${remaining * ROW_HEIGHT}px`;
  panel.classList.toggle("fully-loaded", !remaining);
  // Until then it plays the next row, and nobody could see what they type.
  newItemSlot(panel)!.inert = remaining > 0;
}

/** How many rows reach to the end of what is in view, and some further. */
function countInView(panel: HTMLElement, ahead = AHEAD): number {
  const strip = panelStrip();
  const scroller = strip.verticalScrollElementFor(panel);
  const bottom = scroller ? scroller.scrollTop + scroller.clientHeight : 0;
  const scale = strip.state?.scale ?? 1;
  return Math.floor(Math.max(LEAST_HEIGHT, bottom / scale) / ROW_HEIGHT) + ahead;
}
