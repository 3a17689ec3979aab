import { expect, it, vi } from "vitest";
import { insertItem, removeItem } from "../../../shared/bookmarks/placement.ts";
import { account } from "../../server/state/index.ts";
import {
  addItem,
  checkLoadMoreStacks,
  ensureRowRendered,
  loadStack,
  openStack,
  reloadListRows,
  takeRow,
} from "../index.ts";
import { folder, item, links, openLists, openPanels, row, rowsOf } from "../lists-fixture.ts";
import { listOf, newItemSlot, panelOfFolder, panelStrip } from "../panels/panels.ts";

const LARGE = 5;
const record = (id: number) => account.stack[LARGE]![id]![0];
const idsFrom = (first: number, count: number) => Array.from({ length: count }, (_, index) => first + index);

async function openLarge(count = 1000): Promise<HTMLElement> {
  await openLists([folder(LARGE, 0, 1), ...links(LARGE, 1000, count)]);
  await openStack(record(1000), true, { instant: true });
  return panelOfFolder(LARGE)!;
}

/** What a list shows, and how high it is with what it doesn't show yet. */
const stateOf = (panel: HTMLElement) => ({
  rows: rowsOf(panel).length,
  rest: panel.querySelector<HTMLElement>(".loadMore")?.style.height,
  isComplete: panel.classList.contains("fully-loaded"),
  isWritable: !newItemSlot(panel)!.inert,
});

it("builds what is in view and keeps the place of the rest", async () => {
  const panel = await openLarge();
  const { rows, ...rest } = stateOf(panel);
  expect(rows).toBeGreaterThanOrEqual(27);
  expect(rows).toBeLessThan(60);
  expect(rest).toEqual({ rest: `${(1000 - rows) * 46.5}px`, isComplete: false, isWritable: false });
  const height = panel.offsetHeight;
  await loadStack(LARGE, panel, rows);
  expect(rowsOf(panel)).toHaveLength(rows);

  // Two at once are one build, and each is told when it has what it needs.
  const far = loadStack(LARGE, panel, 2000);
  await loadStack(LARGE, panel, 300);
  expect(rowsOf(panel).length).toBeLessThan(1000);
  await far;
  expect(rowsOf(panel)).toEqual(idsFrom(1000, 1000));
  expect(stateOf(panel)).toEqual({ rows: 1000, rest: "0px", isComplete: true, isWritable: true });
  expect(Math.abs(panel.offsetHeight - height)).toBeLessThan(1);
});

it("stays where somebody has scrolled to while the rows there are built", async () => {
  const panel = await openLarge();
  panelStrip().style.height = "600px";
  const { viewport } = panelStrip();
  const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  // Just behind the last row that is built, the browser would follow what waits there for the list's end.
  const [slot, view] = [newItemSlot(panel)!, viewport].map((element) => element.getBoundingClientRect().top);
  const top = Math.round(slot! - view!);
  viewport.scrollTop = top;
  await drawn();
  await loadStack(LARGE, panel, 300);
  await drawn();
  expect([rowsOf(panel).length, viewport.scrollTop]).toEqual([300, top]);
});

it("stays in step with a tree that changes meanwhile", async () => {
  const panel = await openLarge();
  const built = rowsOf(panel).length;
  // An item that had passed leaves the folder, one comes in at the top, one behind everything that is built.
  removeItem(account.stack, { stack_id: 1003, parent_id: LARGE });
  takeRow(row(1003));
  insertItem(account.stack, item(7, LARGE, 1), 1);
  expect(addItem(record(7), panel).isConnected).toBe(true);
  insertItem(account.stack, item(8, LARGE, 500), 500);
  expect(addItem(record(8), panel).isConnected).toBe(false);
  expect(rowsOf(panel)).toHaveLength(built);
  await loadStack(LARGE, panel, 2000);
  const expected = [7, ...idsFrom(1000, 1000).filter((id) => id !== 1003)];
  expected.splice(499, 0, 8);
  expect(rowsOf(panel)).toEqual(expected);

  // The end is open: the last place belongs to the list, and a row that leaves slowly is in nobody's way.
  insertItem(account.stack, item(9, LARGE, 0), "end");
  addItem(record(9), panel);
  removeItem(account.stack, { stack_id: 1000, parent_id: LARGE });
  row(1000).classList.add("deleting");
  insertItem(account.stack, item(10, LARGE, 2), 2);
  addItem(record(10), panel);
  expect(rowsOf(panel).slice(0, 4)).toEqual([7, 1000, 10, 1001]);
  expect(rowsOf(panel).at(-1)).toBe(9);
});

it("replaces a row in its place, and all of them", async () => {
  const panel = await openLarge(5);
  record(1002).nickname = "Other";
  addItem(record(1002), panel, row(1002));
  expect(row(1002).textContent).toBe("Other");
  record(1004).order_id = 0;
  await reloadListRows(LARGE, panel);
  expect(rowsOf(panel)).toEqual([1004, 1000, 1001, 1002, 1003]);
  expect(listOf(panel).lastElementChild).toBe(newItemSlot(panel));
});

it("shows what several windows add to a short list at once", async () => {
  const panel = await openLarge(2);
  const added = [7, 8, 9].map((id, index) => item(id, LARGE, index + 3));
  for (const each of added) insertItem(account.stack, each);
  // One's own comes last, when those of others have their places in the tree.
  for (const id of [8, 7]) addItem(record(id), panel);
  await vi.waitFor(() => expect(rowsOf(panel)).toEqual([1000, 1001, 7, 8, 9]));
});

it("reaches a row far down, and none for what isn't there", async () => {
  const panel = await openLarge();
  expect(await ensureRowRendered(LARGE, 1900, panel)).toBe(row(1900));
  expect(await ensureRowRendered(LARGE, 77, panel)).toBeUndefined();
  account.draggedStackId = 1999;
  await loadStack(LARGE, panel, 2000);
  expect(rowsOf(panel).at(-1)).toBe(1998);
  expect(stateOf(panel).isComplete).toBe(true);
  account.draggedStackId = null;
});

it("asks for icons only where somebody looks", async () => {
  const withIcons = links(LARGE, 1000, 500).map((link) => ({ ...link, icon: `/icon-${link.stack_id}.png` }));
  await openLists([folder(LARGE, 0, 1), ...withIcons]);
  const asked = vi.spyOn(HTMLImageElement.prototype, "src", "set");
  await openStack(record(1000), true, { instant: true });
  await loadStack(LARGE, undefined, 500);
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(asked.mock.calls.length).toBeLessThan(60);
  expect(openPanels()).toEqual([0, LARGE]);

  // A filter leaves few of them, far apart.
  asked.mockClear();
  for (const id of idsFrom(1000, 500)) row(id).hidden = id % 100 !== 99;
  checkLoadMoreStacks();
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(5));
});
