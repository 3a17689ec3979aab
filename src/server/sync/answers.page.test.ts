import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insertItem } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import type { SyncEvent } from "../../../shared/protocol/sync-event.ts";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { type Cipher, installCipher } from "../state/sealing.ts";
import type { SyncEngine } from "../state/sync-types.ts";
import { edited, event, idsIn, item, moved, startSyncTest, state } from "./sync-fixture.ts";

vi.mock("../../core/routing/reload-page.ts", () => ({ reloadPage: vi.fn() }));

let sync: SyncEngine;
const titleOf = (id: number) => state.stack[1]![id]![0].nickname;

beforeEach(() => {
  sync = startSyncTest();
});

afterEach(() => {
  state.setUnloading();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

it("applies events in order, each one once, and stops at a gap", async () => {
  const events = [moved(12, 11, "order_id", 1), edited(14, 11, "Too early"), moved(11, 11, "order_id", 4)];
  await expect(sync.generalUpdate({ updateSync: events })).rejects.toThrow("missing");
  expect(idsIn(1)).toEqual([11, 12, 13, 14]);
  expect([state.sync, titleOf(11)]).toEqual([12, "Item 11"]);

  await sync.generalUpdate({ updateSync: [moved(12, 11, "order_id", 3), edited(13, 12, "New")] });
  expect(idsIn(1)).toEqual([11, 12, 13, 14]);
  expect([state.sync, titleOf(12)]).toEqual([13, "New"]);
});

it("applies many consecutive moves together, up to the first other event", async () => {
  const links = Array.from({ length: 60 }, (_, index) => item(1000 + index, 2, index + 2));
  for (const link of links) insertItem(state.stack, link);
  const alignLists = vi.fn();
  const { alterStackOrder } = state;
  state.stackMenu = { ...state.stackMenu!, alignLists };
  state.alterStackOrder = vi.fn(alterStackOrder);
  const order = [...links].reverse().map((link, index) => moved(11 + index, link.stack_id, "order_id", index + 1));

  const last = [moved(71, 3, "order_id", 1), moved(72, 11, "order_id", 2), edited(73, 11, "New", "notes")];
  await sync.generalUpdate({ updateSync: [...order, ...last] });
  expect(idsIn(2)).toEqual([3, ...links.map((link) => link.stack_id).reverse()]);
  expect(links[0]!.order_id).toBe(61);
  expect(idsIn(1)).toEqual([12, 11, 13, 14]);
  expect(state.sync).toBe(73);
  expect(alignLists.mock.calls).toEqual([[new Set([2, 1])]]);
  expect(state.alterStackOrder).not.toHaveBeenCalled();
  state.alterStackOrder = alterStackOrder;
  delete state.stackMenu;
});

it("removes many items together", async () => {
  const links = Array.from({ length: 40 }, (_, index) => item(1000 + index, 2, index + 2));
  for (const link of links) insertItem(state.stack, link);
  const alterStackOrder = vi.spyOn(state, "alterStackOrder");
  const ids = [...links.map(({ stack_id }) => stack_id), 1];
  const removals = ids.map((stack_id, index) => event(11 + index, { event_action: "remove", stack_id }));
  await sync.generalUpdate({ updateSync: removals });
  expect([idsIn(0), idsIn(2), idsIn(1)]).toEqual([[2], [3], []]);
  expect(state.sync).toBe(51);
  expect(alterStackOrder).not.toHaveBeenCalled();
});

it("doesn't overwrite what the user keeps typing, unless another window has changed it in between", async () => {
  const record = state.stack[1]![11]![0];
  const markChanged = vi.fn();
  state.stackMenu = { markChanged, updateListTitle() {} } as unknown as typeof state.stackMenu;
  // Two saves are in progress.
  record.nickname = "Ada";
  await sync.generalUpdate({ sync_id: 111, updateSync: [edited(11, 11, "A")] });
  expect(record.nickname).toBe("Ada");

  const answer = { sync_ids: [113], updateSync: [edited(12, 11, "Theirs"), edited(13, 11, "Ada")] };
  await sync.generalUpdate(answer);
  expect(record.nickname).toBe("Ada");
  expect(markChanged).toHaveBeenCalledExactlyOnceWith(record);
  delete state.stackMenu;

  // The event of this page's own save arrived with a ping, before the answer to the save.
  record.nickname = "Ada L.";
  await sync.generalUpdate({ updateSync: [edited(14, 11, "Ada ")] }, true);
  await sync.generalUpdate({ sync_id: 115, updateSync: [edited(14, 11, "Ada "), edited(15, 11, "Ada L.")] });
  expect(record.nickname).toBe("Ada L.");
});

it("applies settings, which don't belong to an item", async () => {
  const setting = (seq: number, key: string) => event(seq, { table: "settings", key, value: 3 });
  await sync.generalUpdate({ updateSync: [setting(11, "pinnedFolder"), setting(12, "new")] });
  expect([state.settings.ui, state.sync]).toEqual([{ pinnedFolder: 3 }, 12]);
});

it("waits for items that were only announced, and removes a folder with those of its items that have arrived", async () => {
  const add = (seq: number, stack_id: number, parent_id: number, stack: SyncEvent["stack"]) =>
    event(seq, { event_action: "add", data_type: "folder", key: "order_id", value: 1, stack_id, parent_id, stack });
  const updateSync = [
    add(11, 50, 0, null),
    add(12, 51, 50, null),
    moved(13, 50, "parent_id", 2),
    edited(14, 50, "Not there yet"),
    add(15, 52, 51, item(52, 51, 1, FOLDER)),
    add(16, 53, 1, item(53, 1, 1)),
  ];
  await sync.generalUpdate({ updateSync });
  expect(idsIn(1)).toEqual([53, 11, 12, 13, 14]);
  expect(idsIn(51)).toEqual([52]);
  await sync.generalUpdate({ updateSync: [event(17, { event_action: "remove", stack_id: 50, parent_id: 2 })] });
  expect([51, 52].map((id) => state.stack[id])).toEqual([undefined, undefined]);
  // Folder 3 is inside folder 2.
  await expect(sync.generalUpdate({ updateSync: [moved(18, 2, "parent_id", 3)] })).rejects.toThrow();
});

it("announces changes of the tree, of documents and of reminders, and how many items were changed elsewhere", async () => {
  state.stack[1]![14]![0].is_url = TEXT_DOCUMENT;
  const heard: unknown[] = [];
  const listener = ({ detail }: Event & { detail?: unknown }) => heard.push(detail);
  for (const type of ["dovenix-bookmark-tree-change", "dovenix-text-document-change"]) {
    window.addEventListener(type, listener, { once: true });
  }
  const reminder = { event_action: "reminder", key: "set", stack_id: 12 } as const;
  const updateSync = [
    edited(11, 14, "sealed by itself", "value"),
    event(12, { ...reminder, value: "" }),
    event(13, { ...reminder, value: '{"reminder_id":"7","remind_at":"2030-01-01 10:00:00"}' }),
    edited(14, 14, "Diary"),
  ];
  await sync.generalUpdate({ updateSync }, true, true);
  expect(heard).toEqual([{ stackId: 14 }, { structureChanged: false }]);
  expect(state.remindersByStackId[12]).toMatchObject({ reminder_id: 7, remind_at: "2030-01-01 10:00:00" });
  expect(document.querySelector("[role=status]")!.textContent).toBe("2 items changed in other windows");
});

it.each<[string, SyncEvent[], { key_check?: string; isReloaded?: boolean }]>([
  [
    "a complete change at once",
    [change(11, "add", "start,4,check"), change(12, "add", "done")],
    { key_check: "check" },
  ],
  ["a change without a key", [change(11, "remove", "start"), change(12, "remove", "done")], {}],
  ["an end without a beginning", [change(11, "add", "done")], { isReloaded: true }],
  ["a change that is already over", [change(9, "add", "start,4,check"), change(10, "add", "done")], {}],
  ["a request to reload", [change(11, "add", "reload")], { isReloaded: true }],
])("follows encryption in another window: %s", async (_name, updateSync, { key_check = "", isReloaded = false }) => {
  const unlock = vi.fn(async () => {
    // Events wait for the key, and whatever is saved from now on is encrypted.
    expect(state.key_check).toBe("check");
    return { unlocked: true } as const;
  });
  const forget = vi.fn(async () => true);
  installCipher({ missingKeys: async () => ["current"], unlock, forget } as unknown as Cipher);
  vi.mocked(reloadPage).mockClear();
  await sync.generalUpdate({ updateSync });
  expect(state.key_check).toBe(key_check);
  expect(unlock).toHaveBeenCalledTimes(key_check ? 1 : 0);
  // The user hasn't signed out, so pages that are saved on this device are kept.
  expect(forget).not.toHaveBeenCalled();
  expect(reloadPage).toHaveBeenCalledTimes(isReloaded ? 1 : 0);
});

function change(seq: number, event_action: "add" | "remove", value: string): SyncEvent {
  return event(seq, { table: "users", key: "encryption", event_action, value });
}
