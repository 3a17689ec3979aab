import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { FOLDER, type StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { answers, leaveAccount, sent, withoutWaiting } from "../../server/requests/account-fixture.ts";
import { AppState, type Cipher, installCipher, type Plain, unsavedCount } from "../../server/state/index.ts";
import type { SyncEngine } from "../../server/state/sync-types.ts";
import { answerNext, event, idsIn, item, startSyncTest } from "../../server/sync/sync-fixture.ts";
import { AddRefused, addBookmark, unsavedTypedItems } from "./index.ts";
import type { TypedItem } from "./typed-items.ts";

let sync: SyncEngine;

beforeEach(() => {
  localStorage.clear();
  sync = startSyncTest();
});

afterEach(() => {
  leaveAccount();
  vi.restoreAllMocks();
});

/** The server's answer to a new item: the item and its event */
function added(seq: number, record: StackRecord) {
  const { order_id, parent_id, stack_id } = record;
  const add = {
    event_action: "add",
    key: "order_id",
    value: order_id,
    stack_id,
    parent_id,
    stack: { ...record },
  } as const;
  return { ...record, sync_id: 100 + seq, updateSync: [event(seq, add)] };
}

it.each<[string, Parameters<typeof addBookmark>[2], Record<string, string>]>([
  ["example.org/tea", {}, { is_url: "true", nickname: "Example Tea", value: twice("https://example.org/tea") }],
  [
    " https://example.org/tea ",
    {},
    { is_url: "true", nickname: "Example Tea", value: twice("https://example.org/tea") },
  ],
  ["Recipes ", {}, { is_url: "false", nickname: "Recipes", value: "Recipes" }],
  ["example.org", { forceType: "folder" }, { is_url: "false", nickname: "example.org" }],
  ["mailto:ada@example.org", { forceType: "link", nickname: " Ada " }, { is_url: "true", nickname: "Ada" }],
  ["javascript:alert(1)", {}, { is_url: "true", nickname: "JavaScript bookmark" }],
  [`https://example.org/${"a".repeat(14)}`, { orderId: 2 }, { order_id: "2", is_ete: "false" }],
])("sends %j as the right kind of item", async (text, options, fields) => {
  answerNext(added(11, item(15, 1, options?.orderId ?? 5)));
  await addBookmark(text, 1, options);
  expect(sent[0]!.fields).toMatchObject({ proc: "new", parent_id: "1", ...fields });
  expect("order_id" in sent[0]!.fields).toBe(options?.orderId !== undefined);
  expect(idsIn(1)).toEqual(options?.orderId ? [11, 15, 12, 13, 14] : [11, 12, 13, 14, 15]);
});

it("sends nothing for spaces, or for a text that is too long for its field", async () => {
  expect(await addBookmark(" \t", 1)).toBe(false);
  await expect(addBookmark("example.org", 1, { nickname: "a".repeat(70_000) })).rejects.toThrow("too long");
  await expect(addBookmark("example.org", 1, { createFolderNames: ["b".repeat(70_000)] })).rejects.toThrow("too long");
  expect(sent).toEqual([]);
});

it("adds a link with all of its new folders, and rejects if some are missing", async () => {
  const folders = [item(50, 1, 5, FOLDER), item(51, 50, 1, FOLDER)];
  const bookmark = item(52, 51, 1);
  const updateSync = [...folders, bookmark].flatMap((record, index) => added(11 + index, record).updateSync);
  answerNext({ folders, bookmark, sync_ids: [111, 112, 113], updateSync } as never);
  const options = { createFolderNames: [" Tea ", "", "Green"] };
  expect(await addBookmark("example.org", 1, options)).toMatchObject({ success: true, folder: { stack_id: 50 } });
  expect(sent[0]!.fields).toMatchObject({ proc: "new_with_folder", folder_nicknames: '["Tea","Green"]' });
  expect([idsIn(1).at(-1), idsIn(50), idsIn(51)]).toEqual([50, [51], [52]]);

  answerNext({ folders: [folders[0]], bookmark } as never);
  await expect(addBookmark("example.org", 1, options)).rejects.toThrow("Folder path and bookmark creation failed.");
});

it("keeps a saved item in the tree even if its list was closed or a ping has added or moved it", async () => {
  const ticket = await sync.beginMove([]);
  let isCurrent = true;
  answers.push(async () => {
    isCurrent = false;
    return Response.json({ success: "true", ...added(11, item(15, 1, 1)) });
  });
  const add = addBookmark("example.org", 1, { isCurrent: () => isCurrent });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  expect(idsIn(1)).toEqual([11, 12, 13, 14]);
  // A ping also contains it, and it has been moved since.
  const { updateSync } = added(11, item(15, 1, 1));
  const move = event(12, { event_action: "move", key: "order_id", value: 3, stack_id: 15 });
  await sync.generalUpdate({ updateSync: [...updateSync, move] }, true);
  await sync.finishMove({ success: true }, ticket);
  expect(await add).toBe(false);
  expect(idsIn(1)).toEqual([11, 12, 15, 13, 14]);
});

it("ends during maintenance, and passes a refusal to the caller", async () => {
  answerNext({ success: "false", error: "Full." });
  await expect(addBookmark("example.org", 1, { rejectOnError: true })).rejects.toThrow("Full.");
  answerNext({ code: "maintenance" }, 503);
  expect(await addBookmark("example.org", 1)).toBe(false);
});

it("adds an item once, even if answers are lost and the user tries again", async () => {
  vi.useFakeTimers();
  const lose = () => Promise.reject(new TypeError("The connection dropped."));
  answers.push(lose, lose);
  expect(await withoutWaiting(addBookmark("Tea", 1))).toBe(false);
  await vi.waitFor(() => expect(sent).toHaveLength(3));
  answerNext(added(11, item(15, 1, 5)));
  await withoutWaiting(addBookmark("Tea", 1));
  answerNext(added(12, item(16, 1, 6)));
  await withoutWaiting(addBookmark("Tea", 1));
  vi.useRealTimers();
  const ids = sent.filter(({ fields }) => fields["proc"] === "new").map(({ fields }) => fields["request_id"]);
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 0, 3]);
});

it("rejects for a user who is waiting, and adds the item only once when they try again", async () => {
  const patience = new AbortController();
  const timeout = vi.spyOn(AbortSignal, "timeout").mockReturnValue(patience.signal);
  const options = { isAwaited: true, rejectOnError: true };
  answers.push(() => new Promise<never>(() => {}));
  const add = addBookmark("Milk", 1, options).catch((error: unknown) => error);
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  patience.abort();
  expect(await add).toMatchObject({ name: "ProcedureError", status: 0 });
  timeout.mockRestore();
  answerNext(added(11, item(15, 1, 5)));
  await addBookmark("Milk", 1, options);
  const ids = sent.filter(({ fields }) => fields["proc"] === "new").map(({ fields }) => fields["request_id"]);
  expect(new Set(ids).size).toBe(1);
});

it("keeps typed items on the device until the server has answered, and sends them in order", async () => {
  vi.useFakeTimers();
  const lose = () => Promise.reject(new TypeError("The connection dropped."));
  answers.push(lose, lose);
  const adds = ["Tea", "Bread"].map((text) => addBookmark(text, 1, { untilSaved: true, notes: "Green" }));
  await vi.waitFor(async () => expect(await unsavedTypedItems()).toHaveLength(2));
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect((await unsavedTypedItems()).map(({ text }) => text)).toEqual(["Tea", "Bread"]);
  // Nothing would be lost, so the page may be closed at any time.
  await vi.waitFor(() => expect([unsavedCount(), unsavedCount({ withKept: true })]).toEqual([0, 2]));

  answerNext(added(11, item(15, 1, 5)));
  answerNext(added(12, item(16, 1, 6)));
  expect(await withoutWaiting(Promise.all(adds))).toMatchObject([{ stack_id: 15 }, { stack_id: 16 }]);
  vi.useRealTimers();
  const posted = sent.map(({ fields }) => fields["nickname"]);
  expect(posted).toEqual(["Tea", "Tea", "Tea", "Bread"]);
  expect(new Set(sent.map(({ fields }) => fields["request_id"])).size).toBe(2);
  expect(await unsavedTypedItems()).toEqual([]);
});

it("repeats what an earlier page has sent with the same id, and counts it as saved even if it was deleted since", async () => {
  let lose = () => {};
  answers.push(
    () => new Promise((_resolve, reject) => (lose = () => reject(new TypeError("The connection dropped.")))),
  );
  const left = addBookmark("example.org/tea", 1, { untilSaved: true });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  expect(unsavedCount()).toBe(1);
  leaveAccount();
  lose();
  await expect(left).rejects.toMatchObject({ code: "bookmark_request_canceled" });

  startSyncTest();
  const [{ options, parentId, text }] = (await unsavedTypedItems()) as [TypedItem];
  answerNext({ stack_id: 15, sync_id: 9 } as never);
  expect(await addBookmark(text, parentId, options)).toMatchObject({ stack_id: 15 });
  expect(sent[0]!.fields).toMatchObject({ value: twice("https://example.org/tea"), request_id: options.requestId });
  expect([await unsavedTypedItems(), idsIn(1)]).toEqual([[], [11, 12, 13, 14]]);
});

it("returns a refused text to only one window, and keeps those of an encrypted account encrypted", async () => {
  const seal = async ([text]: readonly Plain[]) => ({ values: [btoa(text as string)], ete_index: 3 });
  const sealForDevice = async (text: string) => btoa(text);
  installCipher({ seal, sealForDevice, openFromDevice: async (text) => atob(text) } as Cipher);
  AppState.bookmarks.key_check = "check";
  for (const isElsewhere of [false, true]) {
    let refuse = () => {};
    answers.push(() => new Promise((resolve) => (refuse = () => resolve(Response.json({ success: "false" })))));
    const add = addBookmark("Secret", 1, { untilSaved: true });
    await vi.waitFor(() => expect(sent).toHaveLength(isElsewhere ? 2 : 1));
    expect((await unsavedTypedItems()).map(({ text }) => text)).toEqual(["Secret"]);
    expect(JSON.stringify(localStorage)).not.toContain("Secret");
    if (isElsewhere) localStorage.clear();
    refuse();
    if (isElsewhere) expect(await add).toBe(false);
    else await expect(add).rejects.toBeInstanceOf(AddRefused);
  }
  expect(await unsavedTypedItems()).toEqual([]);
});

it("keeps an item if the account was encrypted elsewhere, and asks for that change at once", async () => {
  const ping = vi.spyOn(sync, "pingUpdate");
  answers.push(() => Response.json({ success: "false", code: "encryption_changed", error: "no" }));
  await expect(addBookmark("Tea", 1, { untilSaved: true })).rejects.toMatchObject({
    code: "bookmark_request_canceled",
  });
  expect([(await unsavedTypedItems()).map(({ text }) => text), ping.mock.calls]).toEqual([
    ["Tea"],
    [[{ force: true }]],
  ]);
});

it("encrypts all data of a captured page, and keeps the plain text in this page", async () => {
  const seal = async (texts: readonly Plain[]) => ({ values: texts.map((text) => btoa(text as string)), ete_index: 3 });
  installCipher({ seal } as Cipher);
  AppState.bookmarks.key_check = "check";
  answerNext(added(11, { ...item(15, 1, 5), nickname: btoa("Shade"), keywords: btoa("moss"), ete_index: 3 }));
  const capturedPage = { keywords: "moss", wordcloud: "fern,moss" };
  const record = await addBookmark("https://example.org/shade", 1, {
    forceType: "link",
    nickname: "Shade",
    capturedPage,
  });
  expect(sent[0]!.fields).toMatchObject({
    ...{ proc: "new_from_extension", ete_index: "3", is_ete: "true" },
    ...{ title: twice(btoa("Shade")), url: twice(btoa("https://example.org/shade")), metaDescription: "" },
    ...{ metaKeywords: twice(btoa("moss")), text: twice(btoa("fern,moss")) },
  });
  expect(record).toMatchObject({ nickname: "Shade", value: "https://example.org/shade", ...capturedPage });
});

function twice(text: string): string {
  return encodeURIComponent(encodeURIComponent(text));
}
