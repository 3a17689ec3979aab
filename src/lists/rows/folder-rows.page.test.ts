import { expect, it, vi } from "vitest";
import { insertItem, removeItem } from "../../../shared/bookmarks/placement.ts";
import { account } from "../../server/state/index.ts";
import { addItem, checkLoadMoreStacks, loadStack, openStack, reloadListRows, removeRow } from "../index.ts";
import { folder, item, links, openLists, openPanels, row, rowsOf } from "../lists-fixture.ts";
import { listOf, newItemSlot, panelOfFolder, panelStrip } from "../panels/panels.ts";
import { ensureRowRendered, filterRows } from "./folder-rows.ts";

const LARGE = 5;
const record = (id: number) => account.stack[LARGE]![id]![0];
const idsFrom = (first: number, count: number) => Array.from({ length: count }, (_, index) => first + index);

async function openLarge(count = 1000): Promise<HTMLElement> {
  await openLists([folder(LARGE, 0, 1), ...links(LARGE, 1000, count)]);
  await openStack(record(1000), true, { instant: true });
  return panelOfFolder(LARGE)!;
}

/** The state of a list, including the height that is reserved for rows that aren't built yet */
const stateOf = (panel: HTMLElement) => ({
  rows: rowsOf(panel).length,
  rest: panel.querySelector<HTMLElement>(".loadMore")?.style.height,
  isComplete: panel.classList.contains("fully-loaded"),
  isWritable: !newItemSlot(panel)!.inert,
});

it("builds the visible rows, and reserves space for the rest", async () => {
  const panel = await openLarge();
  const { rows, ...rest } = stateOf(panel);
  expect(rows).toBeGreaterThanOrEqual(27);
  expect(rows).toBeLessThan(60);
  expect(rest).toEqual({ rest: `${(1000 - rows) * 46.5}px`, isComplete: false, isWritable: false });
  const height = panel.offsetHeight;
  await loadStack(LARGE, panel, rows);
  expect(rowsOf(panel)).toHaveLength(rows);

  // Two simultaneous requests share one build, and each resolves when its rows exist.
  const far = loadStack(LARGE, panel, 2000);
  await loadStack(LARGE, panel, 300);
  expect(rowsOf(panel).length).toBeLessThan(1000);
  await far;
  expect(rowsOf(panel)).toEqual(idsFrom(1000, 1000));
  expect(stateOf(panel)).toEqual({ rows: 1000, rest: "0px", isComplete: true, isWritable: true });
  expect(Math.abs(panel.offsetHeight - height)).toBeLessThan(1);
});

it("keeps the scroll position while the rows there are being built", async () => {
  const panel = await openLarge();
  panelStrip().style.height = "600px";
  const { viewport } = panelStrip();
  const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  // Just below the last row that is built, scroll anchoring would follow the placeholder to the end of the list.
  const [slot, view] = [newItemSlot(panel)!, viewport].map((element) => element.getBoundingClientRect().top);
  const top = Math.round(slot! - view!);
  viewport.scrollTop = top;
  await drawn();
  await loadStack(LARGE, panel, 300);
  await drawn();
  expect([rowsOf(panel).length, viewport.scrollTop]).toEqual([300, top]);
});

it("stays correct when the tree changes while the list is being built", async () => {
  const panel = await openLarge();
  const built = rowsOf(panel).length;
  // An item whose row exists is removed, one is added at the top, and one below everything that is built.
  removeItem(account.stack, { stack_id: 1003, parent_id: LARGE });
  removeRow(row(1003));
  insertItem(account.stack, item(7, LARGE, 1), 1);
  expect(addItem(record(7), panel).isConnected).toBe(true);
  insertItem(account.stack, item(8, LARGE, 500), 500);
  expect(addItem(record(8), panel).isConnected).toBe(false);
  expect(rowsOf(panel)).toHaveLength(built);
  await loadStack(LARGE, panel, 2000);
  const expected = [7, ...idsFrom(1000, 1000).filter((id) => id !== 1003)];
  expected.splice(499, 0, 8);
  expect(rowsOf(panel)).toEqual(expected);

  // The list is complete now, so it also shows a new last item. A row that is still disappearing doesn't affect the
  // places of others.
  insertItem(account.stack, item(9, LARGE, 0), "end");
  addItem(record(9), panel);
  removeItem(account.stack, { stack_id: 1000, parent_id: LARGE });
  row(1000).classList.add("deleting");
  insertItem(account.stack, item(10, LARGE, 2), 2);
  addItem(record(10), panel);
  expect(rowsOf(panel).slice(0, 4)).toEqual([7, 1000, 10, 1001]);
  expect(rowsOf(panel).at(-1)).toBe(9);
});

it("replaces a single row in place, and all rows", async () => {
  const panel = await openLarge(5);
  record(1002).nickname = "Other";
  addItem(record(1002), panel, row(1002));
  expect(row(1002).textContent).toBe("Other");
  record(1004).order_id = 0;
  await reloadListRows(LARGE, panel);
  expect(rowsOf(panel)).toEqual([1004, 1000, 1001, 1002, 1003]);
  expect(listOf(panel).lastElementChild).toBe(newItemSlot(panel));
});

it("shows items that several windows add to a short list at the same time", async () => {
  const panel = await openLarge(2);
  const added = [7, 8, 9].map((id, index) => item(id, LARGE, index + 3));
  for (const each of added) insertItem(account.stack, each);
  // This window's own item comes last, when the other items are already in the tree.
  for (const id of [8, 7]) addItem(record(id), panel);
  await vi.waitFor(() => expect(rowsOf(panel)).toEqual([1000, 1001, 7, 8, 9]));
});

it("builds a list up to a row far down, and returns undefined for an unknown item", async () => {
  const panel = await openLarge();
  expect(await ensureRowRendered(LARGE, 1900, panel)).toBe(row(1900));
  expect(await ensureRowRendered(LARGE, 77, panel)).toBeUndefined();
  account.draggedStackId = 1999;
  await loadStack(LARGE, panel, 2000);
  expect(rowsOf(panel).at(-1)).toBe(1998);
  expect(stateOf(panel).isComplete).toBe(true);
  account.draggedStackId = null;
});

it("fills a tall window with rows again when a filter ends", async () => {
  const panel = await openLarge();
  panelStrip().style.height = "3000px";
  filterRows(panel, "item 1");
  filterRows(panel, "");
  await vi.waitFor(() => expect(rowsOf(panel).length).toBeGreaterThan(3000 / 46.5));
});

it("loads icons only for rows in view", async () => {
  const withIcons = links(LARGE, 1000, 500).map((link) => ({ ...link, icon: `/icon-${link.stack_id}.png` }));
  await openLists([folder(LARGE, 0, 1), ...withIcons]);
  const asked = vi.spyOn(HTMLImageElement.prototype, "src", "set");
  await openStack(record(1000), true, { instant: true });
  await loadStack(LARGE, undefined, 500);
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(asked.mock.calls.length).toBeLessThan(60);
  expect(openPanels()).toEqual([0, LARGE]);

  // A filter leaves only a few rows, which are far apart in the folder.
  asked.mockClear();
  for (const id of idsFrom(1000, 500)) row(id).hidden = id % 100 !== 99;
  checkLoadMoreStacks();
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(5));
});
