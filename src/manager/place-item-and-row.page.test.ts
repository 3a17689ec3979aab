import { beforeEach, expect, it, vi } from "vitest";
import "../core/styles/base.css";
import { childrenInOrder, makeStackMap, moveItems } from "../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import { installBookmarks } from "../bookmarks/bookmarks-namespace.ts";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import { installLists, loadMenu, openChildStack } from "../lists/index.ts";
import { enterRowEditMode } from "../lists/rows/edit-mode.ts";
import { definePanelStrip } from "../lists/strip/index.ts";
import { installTestServices } from "../server/requests/request-fixture.ts";
import { AppState } from "../server/state/app-state.ts";
import type { BookmarksState } from "../server/state/bookmarks-state.ts";
import { placeItemAndRow as alterStackOrder } from "./place-item-and-row.ts";

installBookmarks();
installLists();

installPagePlugins();

const state = AppState.bookmarks as BookmarksState;
const FIRST = 10;
const SECOND = 20;

const item = (stack_id: number, parent_id: number, order_id: number, is_url = LINK as StackRecord["is_url"]) =>
  ({ stack_id, parent_id, order_id, is_url, nickname: `Item ${stack_id}`, value: "", icon: "" }) as StackRecord;
const find = (id: number) => document.querySelector<HTMLElement>(`#menuStack .stack_id_${id}`)!;
const record = (id: number, parentId: number) => state.stack[parentId]![id]![0];
const rowsOf = (folder: number) =>
  [...document.querySelectorAll(`#menuStack .parent_id_${folder} > .listPH > .menuItem:not(.deleting)`)].map((row) =>
    Number(row.getAttribute("stack_id")),
  );
const idsOf = (folder: number) => childrenInOrder(state.stack, folder).map(({ stack_id }) => stack_id);

/** Moves an item like the sync engine, whose record already contains the new place. */
function move(id: number, from: number, to: number, place?: number | "end") {
  const moved = record(id, from);
  const oldPlace = { ...moved };
  moved.parent_id = to;
  return alterStackOrder(oldPlace, moved, place);
}

beforeEach(async () => {
  installTestServices();
  document.body.innerHTML = '<dovenix-panel-strip id="menuStack"></dovenix-panel-strip>';
  definePanelStrip();
  const links = Array.from({ length: 200 }, (_, index) => item(1000 + index, SECOND, index + 1));
  const folders = [item(FIRST, 0, 1, FOLDER), item(SECOND, 0, 2, FOLDER)];
  const few = Array.from({ length: 5 }, (_, index) => item(FIRST + index + 1, FIRST, index + 1));
  const stack = makeStackMap([...folders, ...few, ...links]);
  Object.assign(state, { hash: "a".repeat(30), layout: "user", settings: {}, stack, intParent: 0 });
  await loadMenu(true);
  await openChildStack(FIRST);
});

it("moves rows together with their items", async () => {
  const row = find(12);
  row.focus();
  expect(await move(12, FIRST, FIRST, 4)).toBe(4);
  expect(rowsOf(FIRST)).toEqual([11, 13, 14, 12, 15]);
  await vi.waitFor(() => expect(document.activeElement).toBe(row));
  expect(await move(12, FIRST, 0, 1)).toBe(1);
  expect(find(12)).toBe(row);
  expect(rowsOf(0)).toEqual([12, FIRST, SECOND]);
  expect(await move(12, 0, FIRST, "end")).toBe(5);
  for (const folder of [0, FIRST]) expect(rowsOf(folder)).toEqual(idsOf(folder));
});

it("closes the panel of a folder that was moved out of the list", async () => {
  await move(FIRST, 0, SECOND, 1);
  expect(rowsOf(0)).toEqual([SECOND]);
  expect(document.querySelectorAll("#menuStack > .menuList")).toHaveLength(1);
  expect(state).toMatchObject({ intParent: 0, boolBookmarkOpen: false });
  expect(idsOf(FIRST)).toHaveLength(5);
});

it("removes the row of a removed item, and moves its focus to the next one", async () => {
  const [row, next] = [find(12), find(13)];
  row.focus();
  expect(await alterStackOrder({ stack_id: 12, parent_id: FIRST })).toBeUndefined();
  expect(row.className).toContain("deleting");
  await vi.waitFor(() => expect([row.isConnected, document.activeElement]).toEqual([false, next]));
  await alterStackOrder({ ...record(14, FIRST) }, null, null, { no_animation: true });
  expect(rowsOf(FIRST)).toEqual([11, 13, 15]);
  await expect(alterStackOrder({ stack_id: 12, parent_id: FIRST })).rejects.toThrow();
  expect(idsOf(FIRST)).toEqual([11, 13, 15]);
});

it("moves the focus to the next row if it was in the panel of a removed folder", async () => {
  const [next, field] = [find(SECOND), document.querySelector<HTMLElement>(`.parent_id_${FIRST} .new`)!];
  field.focus();
  await alterStackOrder({ stack_id: FIRST, parent_id: 0 });
  await vi.waitFor(() => expect(document.activeElement).toBe(next));
});

it("doesn't move the focus to the field for new items while a removed folder is being renamed", async () => {
  enterRowEditMode(record(SECOND, 0), find(SECOND));
  expect(document.activeElement).toHaveProperty("name", "nickname");
  await alterStackOrder({ stack_id: SECOND, parent_id: 0 });
  await vi.waitFor(() => expect(document.activeElement).toBe(find(FIRST)));
});

it("doesn't create rows in a part of a long list that isn't built yet", async () => {
  state.intParent = 0;
  document.querySelector("dovenix-panel-strip")!.removePanel(state.currentList!);
  state.currentList = document.querySelector<HTMLElement>("#menuStack > .menuList")!;
  await openChildStack(SECOND);
  const built = rowsOf(SECOND).length;
  expect(built).toBeLessThan(100);
  const next = find(1001);
  find(1000).focus();
  await move(1000, SECOND, SECOND, 150);
  expect(find(1000)).toBeNull();
  await vi.waitFor(() => expect(document.activeElement).toBe(next));
  await move(1199, SECOND, SECOND, 2);
  const rows = rowsOf(SECOND);
  expect(rows).toEqual(idsOf(SECOND).slice(0, rows.length));
  expect(rows[1]).toBe(1199);
});

it("updates lists after many items have moved in the tree, without recreating their rows", async () => {
  const [first, second, last] = [find(11), find(12), find(15)];
  first.focus();
  const moves = [
    { item: record(11, FIRST), parentId: FIRST, place: 4 },
    { item: record(12, FIRST), parentId: 0, place: 1 },
    { item: record(1000, SECOND), parentId: FIRST, place: "end" as const },
  ];
  state.stackMenu!.alignLists!(moveItems(state.stack, moves));
  for (const folder of [0, FIRST]) expect(rowsOf(folder)).toEqual(idsOf(folder));
  expect([find(11), find(12), find(15)]).toEqual([first, second, last]);
  expect(second.getAttribute("parent_id")).toBe("0");
  expect(document.activeElement).toBe(first);

  // The panel of a folder that was moved to another one is closed.
  const folder = { item: record(FIRST, 0), parentId: SECOND, place: 1 };
  state.stackMenu!.alignLists!(moveItems(state.stack, [folder]));
  expect(rowsOf(0)).toEqual([12, SECOND]);
  expect(document.querySelectorAll("#menuStack > .menuList")).toHaveLength(1);
});
