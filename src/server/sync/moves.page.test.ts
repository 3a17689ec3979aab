import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, QUICK_BAR_ID } from "../../../shared/bookmarks/stack-record.ts";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { answers, leaveAccount, sent } from "../requests/account-fixture.ts";
import { services } from "../requests/request-fixture.ts";
import type { SyncEngine } from "../state/sync-types.ts";
import { discardUnsaved, unsavedCount, waitForSaves } from "../state/unsaved.ts";
import { moveStackItem, moveStackItems } from "./move-item.ts";
import { withShortcuts } from "./removals.ts";
import { answerNext, edited, event, idsIn, item, moved, startSyncTest, state } from "./sync-fixture.ts";

vi.mock("../../core/routing/reload-page.ts", () => ({ reloadPage: vi.fn() }));

let sync: SyncEngine;
const NOT_SAVED = "Changes could not be saved. Please try again.";

beforeEach(() => {
  sync = startSyncTest();
});

afterEach(() => {
  leaveAccount();
  vi.restoreAllMocks();
});

it("moves an item immediately, and holds back changes by others until the server has answered", async () => {
  let answer = (_: Response) => {};
  answers.push(() => new Promise((resolve) => (answer = resolve)));
  const move = moveStackItem({ stack_id: 11, parent_id: 1, order_id: 9 });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  expect(sent[0]!.fields).toMatchObject({ proc: "move", stack_id: "11", parent_id: "1", order_id: "4", sync: "10" });
  expect(idsIn(1)).toEqual([12, 13, 14, 11]);

  // Another window has added an item at the second place before the move arrived.
  const added = { event_action: "add", key: "order_id", value: 2, stack_id: 15, parent_id: 1 };
  const add = () => event(11, { ...added, stack: item(15, 1, 2) });
  await sync.generalUpdate({ updateSync: [add()] }, true);
  expect(idsIn(1)).toEqual([12, 13, 14, 11]);
  const updateSync = [add(), moved(12, 11, "order_id", 4)];
  answer(Response.json({ success: "true", sync_id: 112, updateSync }));
  await move;
  expect(idsIn(1)).toEqual([15, 12, 13, 11, 14]);
  expect(state.sync).toBe(12);
});

it("puts an item after the one that it should follow, wherever that is when the move starts", async () => {
  const first = await sync.beginMove([]);
  const places: number[][] = [];
  const onPlaced = () => places.push(idsIn(1));
  const wanted = { stack_id: 11, parent_id: 1, order_id: 3 };
  const moves = [13, null, 31].map((leader) => moveStackItem({ ...wanted, follows: () => leader }, { onPlaced }));
  const record = state.stack[1]![13]![0];
  await state.alterStackOrder({ ...record }, record, "end");
  await sync.finishMove({ success: true }, first);
  await Promise.all(moves);
  expect(places).toEqual([
    [12, 14, 13, 11],
    [11, 12, 14, 13],
    // The item to follow is in another folder.
    [12, 14, 11, 13],
  ]);
});

it("moves an item back if the server refuses the move, and tells the user", async () => {
  answerNext({ success: "false", error: "Not there." });
  answerNext({ updateSync: [edited(11, 12, "Theirs")] });
  await expect(moveStackItem({ stack_id: 11, parent_id: 2, order_id: 1 })).rejects.toThrow("Not there.");
  expect([idsIn(1), idsIn(2)]).toEqual([[11, 12, 13, 14], [3]]);
  expect(state.sync).toBe(11);
  expect(services.hard_message.mock.calls.map(([text]) => text)).toEqual([NOT_SAVED]);
});

it("asks the server for the result of a move whose answer was lost", async () => {
  const drop = () => Promise.reject(new TypeError("The connection dropped."));
  // The move is automatically sent a second time.
  answers.push(drop, drop);
  answerNext({ updateSync: [moved(11, 11, "parent_id", 2), moved(12, 11, "order_id", 1)] });
  await expect(moveStackItem({ stack_id: 11, parent_id: 2, order_id: 1 })).rejects.toThrow("No usable answer");
  expect([idsIn(1), idsIn(2)]).toEqual([
    [12, 13, 14],
    [11, 3],
  ]);
});

it("counts waiting moves as unsaved until they are done or the user discards them", async () => {
  const first = await sync.beginMove([]);
  const moves = [11, 12].map((stack_id) => moveStackItem({ stack_id, parent_id: 2, order_id: 1 }));
  const settled = waitForSaves();
  await sync.finishMove({ success: true }, first);
  expect([await settled, idsIn(2).length]).toEqual([0, 3]);
  await Promise.all(moves);
  const last = await sync.beginMove([]);
  expect(unsavedCount()).toBe(1);
  discardUnsaved();
  expect(unsavedCount()).toBe(0);
  await sync.finishMove({ success: true }, last);
});

it("starts a move only after the previous one has ended, and moves several items back together", async () => {
  const places = [12, 14].map((stack_id) => ({ stack_id, parent_id: 1, order_id: 1 }));
  const ticket = await sync.beginMove(places);
  const next = sync.beginMove([{ stack_id: 13, parent_id: 1, order_id: 1 }]);
  for (const { stack_id } of places) {
    const record = state.stack[1]![stack_id]![0];
    await state.alterStackOrder({ ...record }, record, 1);
  }
  expect(idsIn(1)).toEqual([14, 12, 11, 13]);
  answerNext({ updateSync: [] });
  await sync.failMove(ticket);
  expect(idsIn(1)).toEqual([11, 12, 13, 14]);
  expect((await next).before).toEqual([{ stack_id: 13, parent_id: 1, order_id: 3 }]);
  await expect(sync.finishMove({ success: true }, ticket)).resolves.toBeUndefined();
});

it("removes items after the server has removed them, and ends the ticket if there is nothing to remove", async () => {
  const removal = event(11, { event_action: "remove", stack_id: 2, parent_id: 0 });
  answerNext({ sync_id: 111, updateSync: [removal] });
  await sync.removeItems(["2", 2]);
  expect(sent[0]!.fields).toMatchObject({ proc: "remove", stack_id: "2" });
  expect([idsIn(0), state.stack[2], state.stack[3]]).toEqual([[1], undefined, undefined]);
  expect(await sync.removeItems([2])).toBeUndefined();
  answerNext({ updateSync: [] });
  await expect(sync.removeItems([11], { parentId: 0 })).rejects.toThrow("another folder");
  (await sync.beginMove([])).release();
});

it("finds all shortcuts to removed items, including shortcuts to other shortcuts", () => {
  // Link 91 leads to folder 3, which is inside folder 2. Link 92 in the quick bar was made from 91.
  const tree = makeStackMap([
    item(2, 0, 1, FOLDER),
    item(3, 2, 1, FOLDER),
    item(4, 0, 2, FOLDER),
    item(91, 4, 1),
    item(92, QUICK_BAR_ID, 1),
    item(93, 3, 1),
    item(94, 4, 2),
  ]);
  const targets: Record<number, number> = { 91: 3, 92: 91, 93: 4, 94: 99 };
  expect(withShortcuts(tree, [2], ({ stack_id }) => targets[stack_id] ?? null)).toEqual([2, 91, 92]);
});

it("doesn't save if the tree can't be brought up to date, and tells the user", async () => {
  const faulty = { updateSync: [edited(11, 99, "Gone")] };
  await expect(sync.generalUpdate(faulty)).rejects.toThrow("unavailable");
  answers.push(() => Promise.reject(new TypeError("No network")));
  const error = await sync.beforeSave().catch((reason: unknown) => reason);
  expect(services.markErrorHandled.mock.calls.flat()).not.toContain(error);
  expect(reloadPage).not.toHaveBeenCalled();

  answerNext(faulty);
  await expect(sync.recover()).rejects.toThrow("unavailable");
  answerNext(faulty);
  const [first, second] = [sync.recover(), sync.recover()];
  expect(first).toBe(second);
  await expect(first).rejects.toThrow("unavailable");
  expect(reloadPage).toHaveBeenCalledOnce();
});

it("recovers with the next save", async () => {
  await expect(sync.generalUpdate({ updateSync: [edited(12, 11, "Later")] })).rejects.toThrow("missing");
  answerNext({ updateSync: [edited(11, 11, "First")] });
  await expect(sync.recover()).rejects.toThrow("missing known events");
  answerNext({ updateSync: [edited(12, 11, "Later"), edited(11, 11, "First")] });
  await sync.beforeSave();
  expect(state.stack[1]![11]![0].nickname).toBe("Later");
});

it("moves several items together after the one that they should follow, and applies the server's events about them", async () => {
  state.stack = makeStackMap([
    item(1, 0, 1, FOLDER),
    ...[11, 12, 13, 14, 15].map((id, index) => item(id, 1, index + 1)),
  ]);
  const places: number[][] = [];
  const updateSync = [moved(11, 11, "order_id", 4), moved(12, 12, "order_id", 4)];
  answerNext({ sync_ids: [111, 112], updateSync });
  const destination = { parent_id: 1, order_id: 9, follows: () => 14 };
  await moveStackItems([12, 11], destination, { onPlaced: () => places.push(idsIn(1)) });
  expect(sent[0]!.fields).toMatchObject({ proc: "multi_move", stack_ids: "11,12", order_id: "3", stack_orders: "3,4" });
  expect([...places, idsIn(1)]).toEqual([
    [13, 14, 11, 12, 15],
    [13, 14, 11, 12, 15],
  ]);
  expect(state.sync).toBe(12);
  // The items already are there.
  await moveStackItems([11, 12], destination);
  expect(sent).toHaveLength(1);
});

it("moves several items back if the server refuses, and doesn't move items that have left their folder", async () => {
  answerNext({ success: "false", error: "No." });
  answerNext({ updateSync: [] });
  await expect(moveStackItems([31, 12, 14], { parent_id: 2, order_id: 1 })).rejects.toThrow("No.");
  expect([idsIn(1), idsIn(2), idsIn(3)]).toEqual([[11, 12, 13, 14], [3], [31]]);
  answerNext({ updateSync: [] });
  await expect(moveStackItem({ stack_id: 11, from: 2, parent_id: 3, order_id: 1 })).rejects.toThrow("another folder");
  expect(idsIn(1)).toEqual([11, 12, 13, 14]);
  expect(services.hard_message.mock.calls.map(([text]) => text)).toEqual([NOT_SAVED, NOT_SAVED]);
});
