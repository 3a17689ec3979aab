import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insertItem } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, type StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { answerNext, event, idsIn, item, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { copyHooks, copyItems } from "./copy-items.ts";

const record = (id: number, parentId: number) => state.stack[parentId]![id]![0];

const added = (seq: number, stack: StackRecord) =>
  event(seq, { ...stack, event_action: "add", key: "order_id", value: stack.order_id, stack });

beforeEach(() => {
  startSyncTest();
});

afterEach(() => {
  delete copyHooks.secureCopies;
  leaveAccount();
});

it("adds the copies to the tree through their events, and passes on those that have to be encrypted", async () => {
  const copies = [item(50, 2, 1, FOLDER), item(51, 2, 2), item(52, 50, 1)];
  const updateSync = copies.map((copy, index) => added(11 + index, copy));
  answers.push(() => Response.json({ success: "true", sync_ids: [111, 112, 113], updateSync, stacks: copies }));
  state.key_check = "check";
  const secured = vi.fn();
  copyHooks.secureCopies = secured;
  state.stackMenu = {
    alignLists() {
      throw new Error("A row can't be drawn.");
    },
  } as unknown as typeof state.stackMenu;
  const copied = copyItems([record(1, 0), record(14, 1)], { parent_id: 2, order_id: 9, follows: () => null });
  await expect(copied).rejects.toThrow("drawn");
  delete state.stackMenu;
  expect(sent[0]!.fields).toMatchObject({ proc: "duplicate", stack_ids: "1,14", order_id: "1", webfeed_sources: "[]" });
  expect([idsIn(2), idsIn(50)]).toEqual([[50, 51, 3], [52]]);
  expect(secured.mock.calls[0]![0].map(({ stack_id }: StackRecord) => stack_id)).toEqual([50, 51, 52]);
});

it("makes copies only once, even if the user tries again after getting no answer", async () => {
  const drop = () => Promise.reject(new TypeError("The connection dropped."));
  answers.push(drop, drop);
  const copy = () => copyItems([record(11, 1)], { parent_id: 2, order_id: 1 });
  await expect(copy()).rejects.toThrow("No usable answer");
  answers.length = 0;
  const before = sent.length;
  const stack = item(50, 2, 1);
  const answer = { sync_id: 111, updateSync: [added(11, stack)], stacks: [stack] };
  // The request for missed events comes first.
  answers.push(...[1, 2].map(() => () => Response.json({ success: "true", ...answer })));
  expect((await copy()).map(({ stack_id }) => stack_id)).toEqual([50]);
  const ids = sent.filter(({ fields }) => fields["proc"] === "duplicate").map(({ fields }) => fields["request_id"]);
  expect([before > 1, new Set(ids).size]).toEqual([true, 1]);
  answers.length = 0;
  answerNext({ success: "false", error: "No." });
  await expect(copy()).rejects.toThrow("No.");
  expect(sent.at(-1)!.fields["request_id"]).not.toBe(ids[0]);
});

it("names the collections of the copied items and no others", async () => {
  const link = (id: number, parent: number, name: string) => ({ ...item(id, parent, 9), webfeed_source: name });
  insertItem(state.stack, link(60, 0, "Else_where"));
  insertItem(state.stack, { ...link(61, 2, "Gar den"), is_url: FOLDER });
  insertItem(state.stack, { ...item(62, 61, 1, FOLDER), webfeed: true });
  insertItem(state.stack, { ...link(63, 62, "inner"), webfeed: true });
  answerNext({ success: "false", error: "No." });
  await expect(copyItems([record(62, 61)], { parent_id: 1, order_id: 1 })).rejects.toThrow("No.");
  expect(JSON.parse(sent[0]!.fields["webfeed_sources"]!)).toEqual(["garden", "inner"]);
});
